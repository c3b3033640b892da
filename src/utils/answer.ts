/**
 * Gives each field of the servers' answers one type, because the servers send the same field as a number, a text, null or not at all. The
 * lists below apply to all records of the app. If a field needs another type in one record, declare it there as `string | number`, and
 * convert it where you use it.
 */

import dayjs from '../platform/dayjs.ts'

/** Fields that are in none of these lists become texts. */
const numberNames = [
  'absentDeductScore', 'activityType', 'addressLatitude', 'addressLongitude', 'adjustmentAmount', 'ageMax', 'ageMin', 'ageRangeMax',
  'ageRangeMin', 'amount', 'amt', 'annualBalance', 'annualIncome', 'annualUsage', 'applyCapacity', 'appointmentAdvanceHours',
  'attemptsRemaining', 'availableBalance', 'availableCouponCount', 'availableNum', 'avgRating', 'balance',
  'balanceAfter', 'balanceChange', 'bookedNum', 'borrowerStock', 'buyQuantity', 'capacity', 'capacityCurrent', 'capacityTotal',
  'caredPersonAge', 'cc', 'clothingAmount', 'collectCount', 'commentCount', 'communityLatitude', 'communityLongitude', 'completeFlag',
  'consecutiveDays', 'countdown', 'couponDeductAmount', 'couponMoney', 'cumulativeServiceCount', 'cumulativeServiceOrderAmount',
  'cumulativeServiceStar', 'dailyReceiveUnlimited', 'dailyUserLimit', 'day', 'dayMaxIntegral', 'dayQuestionNumber', 'days',
  'depositAmount', 'dictSort', 'discountAmount', 'discountRate', 'distance', 'doorDeliveryEnabled', 'doorDeliveryFee', 'durationHour',
  'enabledCount', 'endLevel', 'evaluateStar', 'exchangeLimit', 'expireDays', 'faceValue', 'featureScore', 'fee', 'finallyRealMoney',
  'giftAmount', 'gradientConsecutiveDays', 'holidayFee', 'hour', 'inboundStock', 'incomeUsageBalance', 'indoorRemainTimes', 'indoorTimes',
  'indoorTotalTimes', 'initialBalance', 'integralChange', 'inviteUserCount', 'issuedNum', 'itemAmount', 'itemPrice', 'lat', 'latitude',
  'level', 'likeCount', 'lineAmount', 'lng', 'longitude', 'maintenanceExpense', 'maxLevel', 'memberCount', 'minAmount',
  'minConsumeAmount', 'minute', 'monthDiscountAmount', 'monthMaxIntegral', 'monthSales', 'monthServiceCount', 'monthServiceStar',
  'mySubmited', 'num', 'oldPrice', 'orderAmount', 'orderMoney', 'originalAmount', 'otPrice', 'outboundStock', 'outdoorRemainTimes',
  'outdoorTimes', 'outdoorTotalTimes', 'packageHour', 'packagePrice', 'packageUnitPrice', 'participantsCount', 'payAmount',
  'payTimeOutCountDown', 'personLimit', 'pointsCost', 'prepayDeductAmount', 'prepayment', 'price', 'propertyShare', 'qty', 'quantity',
  'rangeOnceDiscountAmount', 'ranking', 'rating', 'ratingStars', 'ratio', 'realMoney', 'receivable', 'receivableBalance',
  'receiveLimit', 'receiveLimitCount', 'received', 'receivedBalance', 'receivedCount', 'rechargeAmount', 'refundAmount', 'refundMoney',
  'registrationCount', 'remainDays', 'remainStock', 'remaining', 'remainingAttempts', 'remainingCount', 'remainingStock',
  'rewardIntegral', 'runTime', 'sales', 'score', 'selectedCnt', 'signInRange', 'signUpCount', 'signUpLatitude', 'signUpLongitude',
  'signupRewardScore', 'size', 'skillCategoryHourIntegral', 'soldCount', 'stock', 'stockProgress', 'subtotal', 'todayInviteUserCount',
  'todayScore', 'todo', 'topicCount', 'total', 'totalAmount', 'totalIntegral', 'totalPay', 'totalRank', 'totalReceived', 'totalRecharge',
  'totalRefundAmount', 'trainingDuration', 'unitPrice', 'unreadCount', 'userExchangedCount', 'userIntegral', 'vacancy', 'validityDays',
  'version', 'virtualSales', 'visitorCount', 'voteCnt', 'workExperience', 'workYears', 'workdayFee', 'yesterdayInviteUserCount',
] as const
const numbers: ReadonlySet<string> = new Set(numberNames)

const flagNames = [
  'isJoined', 'isLiked', 'isCollected', 'isFavorite', 'isLeader', 'isLocked', 'isFuture', 'isImage', 'answered', 'available',
  'captchaEnabled', 'checked', 'configured', 'couponAvailable', 'disableInputText', 'enableCancel', 'enableSign', 'fallbackSlots',
  'favorite', 'fixed', 'fullyBooked', 'greyed', 'hasChildren', 'hot', 'locked', 'matched', 'multiple', 'needOnlinePay', 'needPay',
  'required', 'shouldAdd', 'show', 'skipEmpty', 'soldOut', 'success', 'today', 'unlimitedStock', 'usable',
] as const
const flags: ReadonlySet<string> = new Set(flagNames)

const foreignNames = ['formItems', 'formConfig', 'formData', 'process', 'params', 'fieldConfig', 'fieldOptions'] as const
const foreign: ReadonlySet<string> = new Set(foreignNames)

type Kind<Value> = [boolean, Value] extends [Value, boolean] ? 'flag'
  : [Value] extends [number] ? 'number'
    : [Value] extends [string] ? 'text' : 'free'
type Expected<Name> = Name extends typeof numberNames[number] ? 'number' : Name extends typeof flagNames[number] ? 'flag' : 'text'
type Remedy<Name, Type extends string> = Expected<Name> extends 'text' ? `add it to ${Type}Names there` : 'change its type'
type Wrong<Name extends string, Type extends string> =
  `utils/answer.ts reads "${Name}" as a ${Expected<Name>}, not as a ${Type}: ${Remedy<Name, Type>}, or declare string | number here`

type FieldAsRead<Name, Value, Type extends string> =
  Name extends typeof foreignNames[number] ? Value
    : Type extends Expected<Name> ? Value
    : [Value] extends [unknown[]] ? `"${Name & string}" may come as null or "": make this list optional`
    : Type extends 'free' ? ReadInside<Value> : Wrong<Name & string, Type>
type ReadInside<Value> = Value extends (infer Item)[] ? ReadInside<Item>[] : Value extends object ? AsRead<Value> : Value

/** Lets the compiler check a record's declaration: its fields must have the types that they get here. */
export type AsRead<Row> = { [Name in keyof Row]: FieldAsRead<Name, Row[Name], Kind<NonNullable<Row[Name]>>> }

/** Under this key, a record holds the server's original record. Copies such as `{ ...record }` keep it, but JSON leaves it out. */
const originalKey = Symbol('original')
type Read = { [originalKey]?: () => object }

/** Returns the text if it isn't a number, such as "面议" for a price. */
function readNumber(value: string | number | boolean) {
  const text = String(value).trim()
  return /^[+-]?(\d+\.?\d*|\.\d+)$/.test(text) ? Number(text) : text
}

export const asFlag = (value: unknown) => !/^(0|false|n|no|fail|failed|)$/i.test(String(value ?? '').trim())

/** Some servers send a time as a text, others in seconds or ms. */
function readText(name: string, text: string) {
  const [, seconds, ms = '000'] = /(time|date)$/i.test(name) && /^(\d{10})(\d{3})?$/.exec(text) || []
  return seconds ? dayjs(Number(seconds + ms)).format('YYYY-MM-DD HH:mm:ss') : text
}

function readField(name: string, value: unknown): unknown {
  if (foreign.has(name)) return value ?? undefined
  // Some servers send an empty text for a missing list, record or flag.
  if (value === null || value === undefined || value === '') return undefined
  if (typeof value === 'object') return readAnswer(value, name)
  if (flags.has(name)) return asFlag(value)
  if (numbers.has(name)) return readNumber(value as string | number | boolean)
  if (typeof value !== 'boolean') return readText(name, String(value))
  // Fields such as "isDefault" become "1" or "0", because only some servers send them as true or false.
  return /^is[A-Z]|^used$|Required$/.test(name) ? value ? '1' : '0' : value
}

export function readAnswer<Answer>(answer: Answer, name = ''): Answer {
  if (Array.isArray(answer)) return answer.map(entry => readField(name, entry) ?? entry) as Answer
  if (Object(answer) !== answer) return answer
  const fields = Object.entries(answer as object).map(([field, value]) => [field, readField(field, value)])
  return Object.assign(Object.fromEntries(fields), { [originalKey]: () => answer })
}

export const getOriginal = (record: object) => ((record as Read)[originalKey]?.() ?? record) as Record<string, unknown>

const isNothing = (value: unknown) => value === undefined || value === null || value === ''
function isUnchanged(edited: unknown, read: unknown) {
  // `readAnswer` leaves out fields with null. So if a field is null now, the app has set it on purpose.
  if (edited === null) return false
  if (isNothing(edited) || isNothing(read)) return isNothing(edited) && isNothing(read)
  return Object(edited) === edited ? JSON.stringify(edited) === JSON.stringify(read) : String(edited) === String(read)
}

/** Fields that the user hasn't changed get their original value, and fields that the code has removed aren't sent. */
export function writeBack<Edited>(edited: Edited): Edited {
  if (Array.isArray(edited)) return edited.map(writeBack) as Edited
  const original = (edited as Read | undefined)?.[originalKey]?.() as Record<string, unknown> | undefined
  if (!original) return edited
  const read = readAnswer(original)
  const values = edited as Record<string, unknown>
  const kept = Object.keys(original).filter(name => name in values || isNothing(original[name]))
  const added = Object.keys(values).filter(name => !(name in original) && values[name] !== undefined)
  return Object.fromEntries([...kept, ...added].map(name =>
    [name, name in original && isUnchanged(values[name], read[name]) ? original[name] : writeBack(values[name])])) as Edited
}
