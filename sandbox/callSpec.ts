/** Like a real server, the sandbox refuses unknown paths and fields, wrong types and wrong encodings. */

/** An "id" is a number or a text, a "flag" is true or false, and "any" isn't checked. */
type Type = 'text' | 'number' | 'id' | 'flag' | 'list' | 'record' | 'any'
type Fields = Record<string, Type>

export interface CallSpec {
  query?: Fields
  body?: Fields | 'list'
  form?: Fields
  files?: Fields
  /** True if the app sends back a whole record from the sandbox, so all fields of the sandbox's answers are allowed. */
  wholeRecord?: true
  /** The names of the fields that the app can rely on, in the answer and in its records. `one|other` means one of the two fields. */
  answer?: string
  /** True if the real server sorts these rows. Tests change the order of the rows in all other lists. */
  ordered?: true
  /** True if some servers put the fields beside `code`, and not inside `data`. */
  maybeFlat?: true
}

/** The keys are written as "METHOD /path". */
export type Calls = Record<string, CallSpec>

/** The fields with which the app asks for one page of a list. */
export const pageFields = { pageNum: 'number', pageSize: 'number' } as const

export const isForm = (body: unknown): body is FormData => Object.prototype.toString.call(body) === '[object FormData]'

const typeOf = (value: unknown) => Array.isArray(value) ? 'list' : value === null ? 'null' : typeof value
const fitsInJson: Record<Type, (value: unknown) => boolean> = {
  text: value => typeof value === 'string',
  number: value => typeof value === 'number',
  id: value => ['string', 'number'].includes(typeof value),
  flag: value => typeof value === 'boolean',
  list: Array.isArray,
  record: value => typeOf(value) === 'object',
  any: () => true,
}
/** All types that are missing here accept any text. */
const fitsAsText: Partial<typeof fitsInJson> = {
  number: value => !Number.isNaN(Number(value)),
  flag: value => ['true', 'false'].includes(String(value)),
  list: value => String(value).startsWith('['),
  record: value => String(value).startsWith('{'),
}

function expectedBody({ body, form, files }: CallSpec): [encoding: string, fields?: Fields | 'list'] {
  if (files) return ['multipart/form-data', files]
  if (form) return ['application/x-www-form-urlencoded', form]
  return ['application/json', body]
}

/** `hasSent` returns whether the sandbox has ever sent a field with this name. */
export function findMistakes(
  accepted: CallSpec | undefined, sent: { query: object, body: unknown, contentType: string }, hasSent: (name: string) => boolean,
) {
  if (!accepted) return ['还没有声明这个接口']
  const { query = {}, wholeRecord } = accepted
  const findWrongFields = (values: object, fields: Fields, isText: boolean) => Object.entries(values).flatMap(([name, value]) => {
    if (wholeRecord && hasSent(name)) return []
    if (!Object.hasOwn(fields, name)) return [`没有字段 ${name}`]
    const type = fields[name]
    const fits = isText ? fitsAsText[type] ?? fitsInJson.any : fitsInJson[type]
    return value === null || fits(value) ? [] : [`${name} 应为 ${type}，收到 ${typeOf(value)}`]
  })
  const mistakes = findWrongFields(sent.query, query, true)
  const isEmpty = !isForm(sent.body) && !Object.keys(Object(sent.body)).length
  if (!sent.contentType || isEmpty) return mistakes
  const [encoding, fields] = expectedBody(accepted)
  if (!fields) return [...mistakes, '不应有请求体']
  if (!sent.contentType.includes(encoding)) return [...mistakes, `应为 ${encoding}，收到 ${sent.contentType}`]
  const isList = Array.isArray(sent.body)
  if (isList !== (fields === 'list')) return [...mistakes, '请求体的类型不对']
  if (fields === 'list') return mistakes
  const values = isForm(sent.body) ? Object.fromEntries(sent.body) : sent.body as object
  return [...mistakes, ...findWrongFields(values, fields, encoding !== 'application/json')]
}
