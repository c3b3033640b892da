/*
 * Describes the calls of the property features as plain data: for each method and path, the fields
 * of the query, the body and the answer. Inputs are objects that map a field to its kind, while
 * answers are strings of field names separated by white space. Some of these strings run over
 * several lines, so a line break separates names just as a space does.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Shared by the POST and PUT calls for a skill, so a field added here applies to both. `as const`
 * keeps each kind as a literal type instead of widening it to `string`.
 */
const skill = {
  categoryId: 'id', categoryName: 'text', proficiencyType: 'text', workExperience: 'number', serviceDate: 'text', serviceDateArray: 'list',
  serviceTime: 'text', serviceRange: 'text', isOwn: 'text', phone: 'text', certificate: 'text', remark: 'text', communityId: 'id',
} as const

/**
 * Both ways to fetch an annual summary, by year or by id, return the same record and so share this
 * list.
 */
const year = 'id year communityId communityName initialBalance annualIncome annualUsage incomeUsageBalance annualBalance'

export const calls: Calls = {
  'GET /app/communityAnnualSummary/getByYear': { query: { year: 'number', communityId: 'id' }, answer: year },
  'GET /app/communityAnnualSummary/:id': { answer: year },
  'GET /app/communityQuarterlyDetail/list': {
    query: { ...pageFields, year: 'number', communityId: 'id' },
    answer: 'id projectName quarter totalReceived',
  },
  'GET /app/communityQuarterlyDetail/:id': {
    answer: `id year quarter communityId communityName projectName receivable received maintenanceExpense propertyShare receivableBalance
      receivedBalance totalReceived`,
  },

  'GET /app/communityServiceHotline/list': { query: { communityId: 'id' }, answer: 'name list label mobile' },

  'GET /app/trusteeshipContract/list': {
    query: pageFields,
    answer: `houseId communityId communityName doorNumber id trusteeshipType startDate endDate status contractFileUrl rentalInfo
      rentContractFileUrl cancelReason cancelApprovalRemark`,
  },
  'POST /app/trusteeshipContract': {
    body: {
      houseId: 'id', communityId: 'id', communityName: 'text', doorNumber: 'text', trusteeshipType: 'text', startDate: 'text',
      endDate: 'text',
    },
  },
  'PUT /app/trusteeshipContract': { body: { id: 'id', status: 'number', cancelReason: 'text' } },

  'GET /app/userSkill/list': { query: pageFields, answer: 'id categoryName proficiencyType workExperience' },
  'GET /app/userSkill/categoryList': { answer: 'id parentId categoryName certificateRequired remark' },
  'GET /app/userSkill/:id': {
    answer: `communityId phone isOwn id categoryId categoryName proficiencyType workExperience serviceDate serviceTime serviceRange
      certificate remark`,
  },
  'POST /app/userSkill': { body: skill },
  'PUT /app/userSkill': { body: skill, wholeRecord: true },
  'DELETE /app/userSkill/:id': {},
  'GET /app/skillCategory/:id': { answer: 'id parentId categoryName certificateRequired remark' },
}
