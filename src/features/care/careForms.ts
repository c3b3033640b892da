/*
 * Describes the forms for child care and elder care as data, so that one form page can draw and
 * check either kind. Small functions build the fields that both forms share, and `careForms`
 * arranges them in groups. Each `path` names, with dots, the place in the request where a value
 * belongs, and the checks use the same paths, so a renamed property must be changed in both.
 */
import type { CareKind, CareRequest } from './careRequests'
import { mobileCheck, type Check, type FieldGroup, type RequestField } from './fields'
import type { PhoneRecord } from './phoneRecords'

/**
 * A request without the fields that the store gives to each record. Later parts such as
 * `nurseInfo` and `evaluation` stay in the type, but are optional.
 */
export type CareForm = Omit<CareRequest, keyof PhoneRecord>

interface FormOfKind {
  /**
   * Gives only the parts that differ between the kinds. `schedule` stands beside the person here,
   * but the fields look for it under `serviceInfo`, so the caller must put it there.
   */
  empty: () => Pick<CareForm, 'childInfo' | 'elderInfo'> & { schedule?: CareForm['serviceInfo']['schedule'] }
  groups: FieldGroup[]
  /**
   * The order matters, because the user is told only of the first mistake. A check may have its
   * own test after the message, as the one for the child's age does.
   */
  checks: Check[]
  agreement: string
  feeTitle: string
  /**
   * These are texts to show. `estimateFee` calculates with a number such as the rates in
   * `careKinds`, so a new price must be entered in both places.
   */
  fees: [label: string, price: string][]
  feeNote: string
}

const multiChoiceField = (label: string, path: string, options: string[], optional?: boolean): RequestField =>
  ({ label, path, options, optional, control: 'several' })
/**
 * `what` replaces the label in the placeholder where the label would read badly: the field '在服用药物'
 * asks for '药物名称'.
 */
const wordListField = (label: string, path: string, what = label): RequestField =>
  ({ label, path, control: 'words', placeholder: `请输入${what}，多个用逗号分隔`, optional: true })

/**
 * `part` is the start of the path, so 'childInfo' leads to `childInfo.name`. `digits` limits the
 * length of the age: 2 for a child, and 3 for an old person, who may be over 99.
 */
const personFields = (part: string, who: string, digits: number): RequestField[] => [
  { label: '姓名', path: `${part}.name`, placeholder: `请输入${who}姓名`, max: 20 },
  { label: '年龄', path: `${part}.age`, control: 'count', placeholder: '请输入年龄', max: digits },
  { label: '性别', path: `${part}.gender`, control: 'one', options: ['男', '女'] },
]
/**
 * `relation` is the label of the third field and `example` its placeholder. `part` may have
 * several levels, as in 'contactInfo.emergencyContact'.
 */
const contactFields = (part: string, who: string, relation: string, example: string): RequestField[] => [
  { label: '姓名', path: `${part}.name`, placeholder: `请输入${who}姓名`, max: 20 },
  { label: '手机号', path: `${part}.phone`, control: 'phone', placeholder: `请输入${who}手机号` },
  { label: relation, path: `${part}.relation`, placeholder: example, max: 10 },
]
/**
 * Time and duration may stay empty. `estimateFee` then answers '面议' instead of a price.
 */
const serviceFields = (items: string[]): RequestField[] => [
  { label: '服务时间', path: 'serviceInfo.time', control: 'time', placeholder: '请选择服务时间（选填）', optional: true },
  { label: '服务时长', path: 'serviceInfo.duration', control: 'count', placeholder: '请输入服务时长（小时，选填）', max: 2, optional: true },
  { label: '服务地点', path: 'serviceInfo.location', placeholder: '请输入详细地址' },
  multiChoiceField('服务项目', 'serviceInfo.serviceItems', items),
]
/**
 * Kept out of `serviceFields` because its place differs: the child form shows it after the
 * schedule, the elder form at the end of the service fields.
 */
const requirementsField: RequestField =
  { label: '特殊需求', path: 'serviceInfo.requirements', control: 'long', placeholder: '请描述特殊需求（选填）', max: 200, optional: true }

const childAllergyOptions = ['花粉', '尘螨', '海鲜', '花生', '蛋类', '牛奶', '小麦', '其他食物']
const childCareItems = ['生活照料', '清洁卫生', '户外活动', '辅导作业', '陪伴游戏', '安全看护', '饮食照料', '接送服务']
const elderHealthStatusOptions = ['自理', '半自理', '卧床', '需要轮椅', '需要拐杖']
const elderDiseaseOptions = ['高血压', '糖尿病', '心脏病', '关节炎', '骨质疏松', '帕金森', '老年痴呆', '其他疾病']
const elderCareItems = ['生活照料', '清洁卫生', '陪同散步', '陪同就医', '康复护理', '用药提醒', '心理慰藉', '助浴服务']

/**
 * Both limits are included. An empty age becomes `NaN`, for which both comparisons are false, so
 * it fails as well. Decimals are cut off: '14.5' counts as 14.
 */
const isChildAge = (age: string) => Number.parseInt(age, 10) >= 3 && Number.parseInt(age, 10) <= 14

export const careForms: Record<CareKind, FormOfKind> = {
  child: {
    // A function, so that each form gets its own arrays and the choices made in one can't appear
    // in the next.
    empty: () => ({
      childInfo: { name: '', age: '', gender: '男', allergies: [], habits: [], interests: [] },
      schedule: { meals: [], activities: [], homework: false },
    }),
    groups: [
      {
        title: '儿童信息',
        fields: [
          ...personFields('childInfo', '儿童', 2),
          multiChoiceField('过敏史', 'childInfo.allergies', childAllergyOptions, true),
          wordListField('生活习惯', 'childInfo.habits'),
          wordListField('兴趣爱好', 'childInfo.interests'),
        ],
      },
      { title: '服务信息', fields: serviceFields(childCareItems) },
      {
        title: '作息安排',
        fields: [
          wordListField('饮食安排', 'serviceInfo.schedule.meals'),
          wordListField('活动安排', 'serviceInfo.schedule.activities'),
          { label: '是否需要辅导作业', path: 'serviceInfo.schedule.homework', control: 'switch', optional: true },
        ],
      },
      { title: '', fields: [requirementsField] },
      { title: '联系人信息', fields: contactFields('contactInfo', '联系人', '与儿童关系', '如：父母、监护人等') },
      { title: '备用联系人', fields: contactFields('contactInfo.emergencyContact', '备用联系人', '关系', '如：父母、亲属等') },
    ],
    checks: [
      ['childInfo.name', '请输入儿童姓名'],
      ['childInfo.age', '儿童年龄必须在3-14岁之间', isChildAge],
      ['serviceInfo.location', '请输入服务地点'],
      ['contactInfo.name', '请输入联系人姓名'],
      ['contactInfo.phone', '请输入联系人手机号'],
      ['contactInfo.relation', '请输入与儿童关系'],
      mobileCheck('contactInfo.phone', '请输入正确的手机号'),
      ['contactInfo.emergencyContact.name', '请输入备用联系人姓名'],
      ['contactInfo.emergencyContact.phone', '请输入备用联系人手机号'],
      ['contactInfo.emergencyContact.relation', '请输入备用联系人关系'],
      mobileCheck('contactInfo.emergencyContact.phone', '请输入正确的备用联系人手机号'),
    ],
    agreement: '《儿童照料服务协议》',
    feeTitle: '费用说明',
    fees: [['基础服务费', '¥60/小时'], ['加班服务费', '¥90/小时（20:00-次日8:00）'], ['节假日服务费', '¥90/小时']],
    feeNote: '注：最终费用以实际服务时间计算',
  },
  old: {
    // Elder care has no schedule. Setting `elderInfo` and not `childInfo` is what later tells
    // `caredPerson` and `careNeeds` whom the request is about.
    empty: () => ({ elderInfo: { name: '', age: '', gender: '男', healthStatus: [], medicalHistory: [], medications: [] } }),
    groups: [
      {
        title: '老人信息',
        fields: [
          ...personFields('elderInfo', '老人', 3),
          multiChoiceField('身体状况', 'elderInfo.healthStatus', elderHealthStatusOptions),
          multiChoiceField('疾病史', 'elderInfo.medicalHistory', elderDiseaseOptions, true),
          wordListField('在服用药物', 'elderInfo.medications', '药物名称'),
        ],
      },
      { title: '服务信息', fields: [...serviceFields(elderCareItems), requirementsField] },
      { title: '联系人信息', fields: contactFields('contactInfo', '联系人', '与老人关系', '如：子女、配偶等') },
    ],
    checks: [
      ['elderInfo.name', '请输入老人姓名'],
      ['serviceInfo.location', '请输入服务地点'],
      ['contactInfo.name', '请输入联系人姓名'],
      ['contactInfo.phone', '请输入联系人手机号'],
      ['contactInfo.relation', '请输入与老人关系'],
      mobileCheck('contactInfo.phone', '请输入正确的手机号'),
    ],
    agreement: '《老年人看护服务协议》',
    feeTitle: '参考费用说明',
    fees: [['基础服务费', '¥50/小时'], ['加班服务费', '¥100/小时（20:00-次日8:00）'], ['节假日服务费', '¥100/小时']],
    feeNote: '注：最终费用以后台工作人员计算为准',
  },
}
