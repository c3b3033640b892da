/**
 * Checks the calls that the app sends to the sandbox. Like a real server, it refuses unknown paths and fields, wrong types and wrong
 * encodings. Each feature lists its calls in its own `calls.ts`.
 */

/** The type of a sent field. An "id" is a number or a text. "any" isn't checked. In queries and forms, all values are texts. */
type Type = 'text' | 'number' | 'id' | 'flag' | 'list' | 'record' | 'any'
type Fields = Record<string, Type>

export interface CallSpec {
  query?: Fields
  /** The JSON body: a record with these fields, or a list. */
  body?: Fields | 'list'
  /** The fields of a URL-encoded form. */
  form?: Fields
  /** The fields of a form with files. */
  files?: Fields
  /** The app sends a whole record back. So all fields that the sandbox has ever sent are allowed too. */
  wholeRecord?: true
  /**
   * The names of the fields that the answer always has, at any depth. `one|other` means that it has one of the two. In tests, all other
   * fields are left out.
   */
  answer?: string
  /** The rows always come in this order. */
  ordered?: true
  /** The fields may also be beside `code`, and not inside `data`. */
  maybeFlat?: true
}

/** The accepted calls, by "METHOD /path". */
export type Calls = Record<string, CallSpec>

/** Returns whether the body is a form. `instanceof FormData` doesn't work in tests, where the page has its own class with that name. */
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

function expectedBody({ body, form, files }: CallSpec): [encoding: string, fields?: Fields | 'list'] {
  if (files) return ['multipart/form-data', files]
  if (form) return ['application/x-www-form-urlencoded', form]
  return ['application/json', body]
}

/** Returns the mistakes in a call. `hasSent` says whether the sandbox has ever sent a field with this name. */
export function findMistakes(
  accepted: CallSpec | undefined, sent: { query: object, body: unknown, contentType: string }, hasSent: (name: string) => boolean,
) {
  if (!accepted) return ['还没有声明这个接口']
  const { query = {}, wholeRecord } = accepted
  const wrongIn = (values: object, fields: Fields, isText: boolean) => Object.entries(values).flatMap(([name, value]) => {
    if (wholeRecord && hasSent(name)) return []
    if (!Object.hasOwn(fields, name)) return [`没有字段 ${name}`]
    const type = fields[name]
    const fits = isText ? asText[type] ?? written.any : written[type]
    return value === null || fits(value) ? [] : [`${name} 应为 ${type}，收到 ${typeOf(value)}`]
  })
  const wrong = wrongIn(sent.query, query, true)
  if (!sent.contentType || !(isForm(sent.body) || Object.keys(Object(sent.body)).length)) return wrong
  const [encoding, fields] = expectedBody(accepted)
  if (!fields) return [...wrong, '不应有请求体']
  if (!sent.contentType.includes(encoding)) return [...wrong, `应为 ${encoding}，收到 ${sent.contentType}`]
  const isList = Array.isArray(sent.body)
  if (isList !== (fields === 'list')) return [...wrong, '请求体的类型不对']
  if (fields === 'list') return wrong
  const values = isForm(sent.body) ? Object.fromEntries(sent.body) : sent.body as object
  return [...wrong, ...wrongIn(values, fields, encoding !== 'application/json')]
}
