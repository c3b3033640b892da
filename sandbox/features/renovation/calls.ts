/*
 * Declares the shape of the renovation filing calls: for each method and path, the body or query
 * fields with their kinds and the names of the answer fields. The three calls that save a filing
 * share one body description, and its repeated identity fields are generated from a prefix.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * With the prefix owner this yields ownerIdType, ownerIdFrontImg and so on up to ownerPhone, each
 * of kind text. The const assertion keeps the literal type, which would otherwise widen to string.
 */
const person = (prefix: string) => Object.fromEntries(
  ['IdType', 'IdFrontImg', 'IdBackImg', 'Name', 'IdNumber', 'Phone'].map(field => [prefix + field, 'text' as const]),
)
const filing = {
  id: 'id', status: 'text', houseId: 'id', communityId: 'id', communityName: 'text', doorNumber: 'text',
  registrationType: 'text', applyType: 'text', propertyType: 'text', ...person('owner'), propertyProofImg: 'text',
  businessLicenseImg: 'text', companyName: 'text', unifiedCreditCode: 'text', companyPhone: 'text', ...person('agent'),
  agentAuthorizationImg: 'text',
  decorationBudget: 'number', decorationContractImg: 'text', contractor: 'record',
} as const

/**
 * Fields such as auditRemark, auditTime and depositAmount appear in answers but not in the filing
 * body, because the handlers keep the stored values and ignore what a client sends for them.
 */
export const calls: Calls = {
  'GET /app/decorationRegistration/list': {
    query: pageFields,
    answer: `id status communityName doorNumber registrationType registrationTime depositAmount inspection inspectionResult
      inspectionRemark totalRefundAmount depositDeductReason inspectionProofImgs`,
  },
  'GET /app/decorationRegistration/:id': {
    answer: `id status houseId communityId communityName doorNumber registrationType applyType propertyType ownerIdType ownerIdFrontImg
      ownerIdBackImg ownerIdNumber ownerName ownerPhone propertyProofImg decorationBudget decorationContractImg registrationTime
      contractor responsiblePersonIdType responsiblePersonIdFrontImg responsiblePersonIdBackImg responsiblePersonIdNumber
      responsiblePersonName responsiblePersonPhone constructionStartDate constructionEndDate serviceItems decorationContent auditRemark
      businessLicenseImg contractorName unifiedCreditCode qualificationCertificate powerOfAttorney licensePlate additionalMaterials
      additionalProofImgs companyName companyPhone agentIdType agentIdFrontImg agentIdBackImg agentName agentIdNumber agentPhone
      agentAuthorizationImg auditTime depositAmount`,
  },
  'POST /app/decorationRegistration/saveDraft': { body: filing, wholeRecord: true },
  'POST /app/decorationRegistration': { body: filing },
  'PUT /app/decorationRegistration': { body: filing, wholeRecord: true },
  'POST /app/decorationRegistration/updateToPendingInspection': { body: { id: 'id', status: 'text' } },
  'DELETE /app/decorationRegistration/:id': {},
}
