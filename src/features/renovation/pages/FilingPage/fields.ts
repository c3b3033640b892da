/*
 * Describes the renovation form as data: its sections, their fields, when these show and which
 * rules they must pass. Small builders make a field together with its rule that an entry is
 * required, and `person` makes the fields for one person. Conditions and rules are functions of
 * the current entries, so they follow the choices made in other fields. The names also decide
 * where `entries.ts` reads and writes a value in the filing.
 */
import type { FieldRule } from 'vant'
import { applyTypes, propertyTypes, registrationTypes } from '@/features/renovation/api/renovation'
import { identityCardType, typedIdNumber } from '@/utils/idCard'
import { idCard, mobile, price, required } from '@/utils/rules'
import { samples } from '@/features/renovation/samples'

/** The names of the contractor's fields begin with "contractor.". */
export type Entries = Record<string, string>

export interface Field {
  name: string
  /** Only for a period: the name of the field for its last day. */
  endName?: string
  label: string
  input: 'text' | 'mobile' | 'amount' | 'note' | 'chips' | 'picker' | 'pictures' | 'plate' | 'period'
  dictionary?: string
  placeholder?: string
  keyboard?: 'tel'
  /** Corrects the typed text, for example by removing blanks. */
  read?: (text: string) => string
  /** The greatest number of pictures. */
  max?: number
  hint?: string
  sample?: string
  shown?: (entries: Entries) => boolean
  /**
   * A function, because a rule can depend on another field, as the one for the id number depends
   * on the id type. Without it, the field is optional.
   */
  rules?: (entries: Entries) => FieldRule[]
}

export interface Section {
  title?: string
  fields: Field[]
  shown?: (entries: Entries) => boolean
}

/**
 * Vant stops at the first rule that fails, so an empty field shows `message` and not a complaint
 * about its format.
 */
const requireEntry = (message: string, ...more: FieldRule[]) => () => [required(message), ...more]

/**
 * `more` comes last and can replace each default. If it brings its own `rules`, the check for an
 * empty field is gone unless they contain it.
 */
const text = (name: string, label: string, message: string, more: Partial<Field> = {}): Field =>
  ({ name, label, input: 'text', placeholder: message, rules: requireEntry(message), ...more })
const chips = (name: string, label: string, dictionary: string): Field =>
  ({ name, label, input: 'chips', dictionary, rules: requireEntry(`请选择${label}`) })
const picker = (name: string, label: string, dictionary: string, message: string): Field =>
  ({ name, label, input: 'picker', dictionary, rules: requireEntry(message) })
const pictures = (name: string, label: string, message: string, max: number, more: Partial<Field> = {}): Field =>
  ({ name, label, input: 'pictures', max, rules: requireEntry(message), ...more })

/**
 * Copies the fields and replaces their `shown`, so a condition that a field already has would be
 * lost.
 */
const showIf = (shown: Field['shown'], fields: Field[]) => fields.map(field => ({ ...field, shown }))
const has = (name: string, value: string) => (entries: Entries) => entries[name] === value

/**
 * `prefix` begins each name: "owner" gives "ownerIdType", and "contractor.responsiblePerson" gives
 * "contractor.responsiblePersonIdType". `whose` goes into the messages and is empty for the owner;
 * `name` is the label of the name field.
 */
function person(prefix: string, whose: string, name: string, isNumberRequired = true): Field[] {
  const idType = `${prefix}IdType`
  const hasIdentityCard = has(idType, identityCardType)
  const missing = `请输入${whose}证件号码`
  const wrong = `请输入正确的${whose}证件号码`
  return [
    picker(idType, '证件类型', 'id_card_type', `请选择${whose}证件类型`),
    pictures(`${prefix}IdFrontImg`, '证件照正面', `请上传${whose}证件照正面`, 1),
    pictures(`${prefix}IdBackImg`, '证件照背面', `请上传${whose}证件照背面`, 1),
    text(`${prefix}Name`, name, `请输入${name}`),
    text(`${prefix}IdNumber`, '证件号码', missing, {
      read: typedIdNumber,
      // With `isNumberRequired`, an empty number always fails, and an identity card is also
      // checked for its format. Without it, an identity card still needs a valid number, but for
      // any other id type the list is empty and the number may be missing.
      rules: entries => [
        ...isNumberRequired ? [required(missing)] : hasIdentityCard(entries) ? [required(wrong)] : [],
        ...hasIdentityCard(entries) ? [idCard(wrong)] : [],
      ],
    }),
    text(`${prefix}Phone`, '手机号码', `请输入${whose}手机号码`, {
      input: 'mobile', rules: requireEntry(`请输入${whose}手机号码`, mobile(`请输入正确的${whose}手机号码`)),
    }),
  ]
}

/**
 * Decides on the section about the company and also on whether the contract's pictures are
 * required.
 */
const isByCompany = has('registrationType', registrationTypes.company)
const isByAgent = has('applyType', applyTypes.agent)

/**
 * The owner's fields for a person and those for a company exclude each other, since both depend on
 * the one value of `propertyType`. Until it is chosen, neither set shows.
 */
export const sections: Section[] = [
  {
    fields: [
      chips('registrationType', '装修类型', 'decoration_registration_type'),
      chips('applyType', '办理类型', 'decoration_apply_type'),
    ],
  },
  {
    title: '业主信息',
    fields: [
      chips('propertyType', '产权类型', 'decoration_property_type'),
      ...showIf(has('propertyType', propertyTypes.person), person('owner', '', '业主姓名')),
      ...showIf(has('propertyType', propertyTypes.company), [
        pictures('businessLicenseImg', '公司营业执照', '请上传公司营业执照', 5),
        text('companyName', '公司名称', '请输入公司名称'),
        text('unifiedCreditCode', '统一社会信用代码', '请输入统一社会信用代码'),
        text('companyPhone', '公司联系电话', '请输入公司联系电话', { keyboard: 'tel' }),
      ]),
      pictures('propertyProofImg', '房屋产权证明文件', '请上传房屋产权证明文件', 5, {
        hint: '可上传房产证原件照片、房产证复印件照片或购房发票照片等可以有效证明产权归属的文件',
        // Shows for persons and companies alike, as soon as the type is chosen.
        shown: ({ propertyType }) => propertyType !== '',
      }),
    ],
  },
  { title: '代理人信息', shown: isByAgent, fields: person('agent', '代理人', '代理人姓名') },
  {
    title: '业主委托授权证明',
    shown: isByAgent,
    fields: [pictures('agentAuthorizationImg', '业主委托授权书', '请上传代理人授权书', 5, { sample: samples.ownerAuthorization })],
  },
  {
    title: '装修预算',
    fields: [text('decorationBudget', '装修预算', '请输入装修预算', {
      input: 'amount', rules: requireEntry('请输入装修预算', price('请输入正确的装修预算')),
    })],
  },
  {
    title: '上传装修合同',
    fields: [pictures('decorationContractImg', '装修合同', '请上传装修合同', 10, {
      hint: '您可上传装修合同封面页、装修/施工内容页(含合同金额)、合同双方签字页。',
      // Replaces the rule from `pictures`: the contract is required only if a company does the
      // work, and owners who do it themselves may leave it out.
      rules: entries => isByCompany(entries) ? [required('请上传装修合同')] : [],
    })],
  },
  {
    title: '施工方基础信息',
    shown: isByCompany,
    fields: [
      pictures('contractor.businessLicenseImg', '施工方公司营业执照', '请上传施工方公司营业执照', 5),
      text('contractor.contractorName', '施工方公司名称', '请输入施工方公司名称'),
      text('contractor.unifiedCreditCode', '统一社会信用代码', '请输入施工方公司统一社会信用代码', { placeholder: '请输入统一社会信用代码' }),
      pictures('contractor.qualificationCertificate', '资质证书', '请上传施工方公司资质证书', 5, { sample: samples.qualification }),
      pictures('contractor.powerOfAttorney', '装修公司委托授权书', '请上传施工方公司委托授权书', 5, { sample: samples.companyAuthorization }),
    ],
  },
  {
    title: '施工方负责人',
    fields: [
      ...person('contractor.responsiblePerson', '施工方负责人', '施工方负责人姓名', false),
      { name: 'contractor.licensePlate', label: '车牌号', input: 'plate', placeholder: '请输入施工方负责人车牌号' },
    ],
  },
  {
    title: '装修服务内容',
    fields: [
      {
        name: 'contractor.constructionStartDate', endName: 'contractor.constructionEndDate', label: '施工时间', input: 'period',
        placeholder: '请选择施工时间', rules: requireEntry('请选择施工日期'),
      },
      picker('contractor.serviceItems', '装修服务项目', 'decoration_service_items', '请选择装修服务项目'),
      text('contractor.decorationContent', '装修内容说明', '请输入装修内容说明', {
        input: 'note', placeholder: '请输入内容', hint: '请填写您的装修详情。例如:厨卫墙地砖拆除、安装衣柜、更换地板、客厅吊顶、全屋刷漆等',
      }),
    ],
  },
  {
    title: '添加其他资料',
    fields: [
      { name: 'contractor.additionalMaterials', label: '其他资料和说明', input: 'note', placeholder: '请输入其他材料说明' },
      { name: 'contractor.additionalProofImgs', label: '', input: 'pictures', max: 10, hint: '您可以填写其他说明并上传相关材料佐证' },
    ],
  },
]
