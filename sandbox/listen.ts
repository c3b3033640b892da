/**
 * What the sandbox lets itself be told. A service refuses what it doesn't know, so this one does too: another path or encoding, a
 * field that a call hasn't, a text where a number belongs. `calls.ts` in each feature's folder says what its calls hold.
 */

/** "id": a number or a text of one. "any": whatever comes. In a query and in a form all are written as texts. */
type Type = 'text' | 'number' | 'id' | 'flag' | 'list' | 'record' | 'any'
type Fields = Record<string, Type>

export interface Accepted {
  query?: Fields
  /** As JSON: a record with these fields, or a list. */
  body?: Fields | 'list'
  /** The same as a form, as web pages send it. */
  form?: Fields
  /** A form with files. */
  files?: Fields
  /** A record that goes back as it came, with all that the sandbox has sent in it. */
  whole?: true
  /**
   * What its answer holds for sure: the names of its fields, wherever in it they stand. Of `one|other` it holds one. What it has beside
   * these is missing in tests, and so is what a call without an `answer` says.
   */
  answer?: string
  /** Its rows come in an order that means something. */
  ordered?: true
  /** Its fields may come without the `data` around them. */
  bare?: true
}

/** By "METHOD /path", as the routes are written. */
export type Calls = Record<string, Accepted>

/** Its class is another one where the sandbox runs beside a page. */
export const isForm = (body: unknown): body is FormData => Object.prototype.toString.call(body) === '[object FormData]'

const typeOf = (value: unknown) => Array.isArray(value) ? 'list' : value === null ? 'null' : typeof value
const written: Record<Type, (value: unknown) => boolean> = {
  text: value => typeof value === 'string',
  number: value => typeof value === 'number',
  id: value => ['string', 'number'].includes(typeof value),
  flag: value => typeof value === 'boolean',
  list: Array.isArray,
  record: value => typeOf(value) === 'object',
  any: () => true,
}
const asText: Partial<typeof written> = {
  number: value => !Number.isNaN(Number(value)),
  flag: value => ['true', 'false'].includes(String(value)),
  list: value => String(value).startsWith('['),
  record: value => String(value).startsWith('{'),
}

/** Says what is wrong with a call; nothing when it may be heard. `hasSent` knows the names of fields that went out in answers. */
export function findWrong(
  accepted: Accepted | undefined, sent: { query: object, body: unknown, contentType: string }, hasSent: (name: string) => boolean,
) {
  if (!accepted) return ['没有这个接口']
  const { query = {}, body, form, files, whole } = accepted
  const wrongIn = (values: object, fields: Fields, isText: boolean) => Object.entries(values).flatMap(([name, value]) => {
    if (whole && hasSent(name)) return []
    if (!Object.hasOwn(fields, name)) return [`没有字段 ${name}`]
    const type = fields[name]
    const fits = isText ? asText[type] ?? written.any : written[type]
    return value === null || fits(value) ? [] : [`${name} 应为 ${type}，收到 ${typeOf(value)}`]
  })
  const wrong = wrongIn(sent.query, query, true)
  if (!sent.contentType || !(isForm(sent.body) || Object.keys(Object(sent.body)).length)) return wrong
  const [encoding, fields] = files ? ['multipart/form-data', files] : form ? ['application/x-www-form-urlencoded', form] : ['application/json', body]
  if (!fields) return [...wrong, '不应有请求体']
  if (!sent.contentType.includes(encoding)) return [...wrong, `应为 ${encoding}，收到 ${sent.contentType}`]
  if (fields === 'list' || Array.isArray(sent.body)) return fields === 'list' && Array.isArray(sent.body) ? wrong : [...wrong, '请求体的类型不对']
  const values = isForm(sent.body) ? Object.fromEntries(sent.body) : sent.body as object
  return [...wrong, ...wrongIn(values, fields, encoding !== 'application/json')]
}
