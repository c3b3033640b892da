import { http } from '@/platform/http'
import { readJson } from '@/utils/readJson'
import { asList, asRecord, getOwnValue } from '@/utils/shapes'
import { callScript } from '@/features/workflow/scripts'

interface Entry { name?: string, value?: string }

export interface WflowHttpSource {
  url?: string
  method?: string
  /** With "JSON" the request is sent as JSON, otherwise as a form. */
  contentType?: string
  headers?: Entry[]
  /** The fields of a request that is sent as a form. */
  params?: Entry[]
  /** The body as JSON text. */
  data?: string
  /** A script with a function `preHandler`, which may change the request. */
  preHandler?: string
  /**
   * A script or a rule that turns the answer into options. In the rule, `source` is the path to the list, such as "data.rows", and `name`
   * and `value` are fields of its entries.
   */
  aftHandler?: string | { isJs?: boolean, js?: string, rule?: { source?: string, name?: string, value?: string } }
}

interface WflowSourceRequest {
  url: string
  method: string
  headers: Record<string, string>
  params: Record<string, unknown>
  data: unknown
}

interface Answer { data: unknown, statusCode: number, header: Record<string, string> }

const toRecord = (entries: unknown): Record<string, string> =>
  Object.fromEntries(asList<Entry>(entries).filter(({ name }) => name).map(({ name, value }) => [name!, value ?? '']))

async function optionsIn(answer: Answer, handler: WflowHttpSource['aftHandler']) {
  const script = typeof handler === 'string' ? handler : handler?.isJs && handler.js
  if (script) return (await callScript(['rsp'], `${script}\nreturn aftHandler(rsp)`, [answer])).answer
  if (!handler || typeof handler === 'string') return []
  const { source, name, value } = handler.rule ?? {}
  return asList((source || 'data').split('.').reduce(getOwnValue, answer as unknown))
    .map(entry => ({ name: getOwnValue(entry, name || 'name'), value: getOwnValue(entry, value || 'value') }))
}

/** If a script reads the answer, the result isn't always a list. */
export async function loadOptions({ url, method, ...source }: WflowHttpSource = {}): Promise<unknown> {
  if (!url || !method) return []
  const isJson = source.contentType === 'JSON'
  const body = isJson ? readJson(source.data || '{}') : toRecord(source.params)
  if (!body) return []
  const headers = toRecord(source.headers)
  if (!Object.keys(headers).some(name => name.toLowerCase() === 'content-type')) {
    headers['content-type'] = isJson ? 'application/json' : 'application/x-www-form-urlencoded'
  }
  const prepared: WflowSourceRequest = { url, method, headers, params: {}, data: body }
  const { args: [request] } = source.preHandler
    ? await callScript(['ctx'], `${source.preHandler}\npreHandler(ctx)`, [prepared])
    : { args: [prepared] }
  if (!/^https?:\/\//i.test(request.url)) return []
  const reply = await http({
    url: request.url, method: String(request.method).toUpperCase(), headers: asRecord(request.headers) as Record<string, string>,
    data: isJson ? request.data : { ...asRecord(request.data), ...asRecord(request.params) }, timeout: 20000, withCredentials: true,
  }).reply
  const answer = { data: readJson(reply.text) ?? reply.text, statusCode: reply.status, header: reply.headers }
  return optionsIn(answer, source.aftHandler)
}
