/*
 * Describes the childcare requests as data: the institution with its classes and teachers, visits,
 * enrolments and enrolment payments. Each entry is keyed by method and path and names the fields
 * sent and expected back.
 */
import { orderPaymentFields } from '../../ground/calls/paymentFields.ts'
import type { Calls } from '../../callSpec.ts'

/**
 * Where a bar joins several names, as in packagePrice|orderMoney, the handlers in childcare.ts
 * send the first. In the class and teacher lists, :id is the institution's id, not a class's or
 * teacher's. The visit list calls its number apptNo, but the single visit calls it appointmentNo.
 * Creating a payment takes an enrollNo; querying and cancelling it take the orderCode instead, so
 * a caller must keep the code from the payment. The payment fields come from a shared constant
 * rather than being listed here.
 */
export const calls: Calls = {
  'GET /app/childcare/institution/:communityId': {
    answer: `institution id institutionName subTitle slogan logoImageUrl|logoImage brandTags highlights swiperConfig address phone
      openHours ageRangeMin ageRangeMax capacityTotal capacityCurrent intro classes classInfo className ageMin ageMax teacherRatio
      featureTags vacancy features packages packageName price priceUnit description certificates certName certImageUrl|certImage photos
      refType photoTitle photoImageUrl|photoUrl teachers principals teacherName roleTitle teacherType avatarImageUrl|avatarImage
      skillTags certificate workYears classTeachers`,
  },
  'GET /app/childcare/class/list/:id': { answer: 'id className ageMin ageMax teacherRatio featureTags vacancy features' },
  'GET /app/childcare/teacher/list/:id': {
    answer: 'teacherName roleTitle teacherType avatarImageUrl|avatarImage skillTags certificate workYears intro',
  },
  'POST /app/childcare/appointment': {
    body: {
      institutionId: 'id', parentName: 'text', parentPhone: 'text', babyAgeRange: 'text', apptDate: 'text', apptDateLabel: 'text',
      apptPeriod: 'text', userRemark: 'text', openId: 'text',
    },
    answer: 'apptNo',
  },
  'GET /app/childcare/appointment/my-list': {
    answer: 'apptNo status parentName parentPhone apptDate userRemark createTime apptPeriodLabel',
  },
  'GET /app/childcare/appointment/:apptNo': { answer: 'appointmentNo visitTime intentClassName parentName parentPhone' },
  'PUT /app/childcare/appointment/:apptNo/cancel': {},
  'POST /app/childcare/enrollment': {
    body: {
      institutionId: 'id', classId: 'text', className: 'text', packageId: 'text', babyName: 'text', babyBirthday: 'text',
      babyGender: 'text',
      parentName: 'text', parentPhone: 'text', remark: 'text',
    },
    answer: 'enrollNo',
  },
  'GET /app/childcare/enrollment/my-list': {
    answer: 'enrollNo status className packageName packagePrice|orderMoney babyName parentPhone payStatus remark createTime',
  },
  'GET /app/childcare/enrollment/:enrollNo': {
    answer: `enrollNo status payStatus className packageName packagePrice|orderMoney babyName babyBirthday babyGender
      parentName parentPhone remark createTime`,
  },
  'POST /app/childcare/enrollment/pay/create': {
    body: { enrollNo: 'text', payChannelCode: 'text', code: 'text' },
    answer: orderPaymentFields,
  },
  'GET /app/childcare/enrollment/pay/query': {
    query: { orderCode: 'text' },
    answer: 'payStatus|status|paymentStatus|tradeStatus payTime',
    maybeFlat: true,
  },
  'GET /app/childcare/enrollment/pay/cancelPending': { query: { orderCode: 'text' } },
}
