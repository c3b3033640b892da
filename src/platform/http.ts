/** A reply with any status is a success, and only a missing reply is a failure. */

export interface HttpOptions {
  url: string
  method?: string
  headers?: Record<string, string>
  /** A record is sent as JSON, or as a form if the headers say so. With GET, the record becomes the query. */
  data?: unknown
  /** In ms. */
  timeout?: number
  withCredentials?: boolean
  onProgress?: (percent: number, event: ProgressEvent) => void
}

export interface HttpReply {
  status: number
  text: string
  /** The names of the headers are in lower case. */
  headers: Record<string, string>
}

/** `errMsg` ends with "abort", "timeout" or "network". */
export interface HttpFailure {
  errMsg: string
}

export interface HttpTask {
  reply: Promise<HttpReply>
  abort: () => void
}

/**
 * Leaves out null and undefined but keeps 0, false and empty text. Objects become JSON: `{ a: 1,
 * b: null, c: [2] }` gives `a=1&c=%5B2%5D`.
 */
export function toQuery(data: unknown) {
  if (!data || typeof data !== 'object') return ''
  return Object.entries(data)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => [key, typeof value === 'object' ? JSON.stringify(value) : String(value)])
    .map(pair => pair.map(encodeURIComponent).join('='))
    .join('&')
}

function toBody(data: unknown, headers: Record<string, string>) {
  // The browser can send forms and text as they are. It also sets the content type of a `FormData`
  // itself, including the boundary between its parts.
  if (data === undefined || data === null || data instanceof FormData || typeof data === 'string') return data as FormData | string
  // Callers may write the header's name in any case.
  const type = Object.entries(headers).find(([name]) => name.toLowerCase() === 'content-type')?.[1] ?? ''
  return type.includes('x-www-form-urlencoded') ? toQuery(data) : JSON.stringify(data)
}

/**
 * Splits the browser's block of text into lines, each at its first colon, so a value may contain
 * colons itself.
 */
const headersOf = (client: XMLHttpRequest): HttpReply['headers'] => Object.fromEntries(
  [...client.getAllResponseHeaders().matchAll(/^([^:\r\n]+): *(.*?)\r?$/gm)].map(([, name, value]) => [name.toLowerCase(), value]))

export function http(options: HttpOptions): HttpTask {
  const { method = 'GET', headers = {}, data, timeout = 60000, withCredentials = false, onProgress } = options
  const inQuery = method === 'GET' ? toQuery(data) : ''
  // An address that already has a query gets the record appended with `&`.
  const url = inQuery ? `${options.url}${options.url.includes('?') ? '&' : '?'}${inQuery}` : options.url
  const client = new XMLHttpRequest()

  const reply = new Promise<HttpReply>((resolve, reject) => {
    // Returns a handler, so each event rejects with its own cause.
    const fail = (cause: string) => () => reject({ errMsg: `request:fail ${cause}` } satisfies HttpFailure)
    client.onload = () => resolve({ status: client.status, text: client.responseText, headers: headersOf(client) })
    client.onerror = fail('network')
    client.ontimeout = fail('timeout')
    client.onabort = fail('abort')
    if (onProgress) client.upload.onprogress = event => onProgress(Math.round(event.loaded / event.total * 100), event)
    // The order matters: `setRequestHeader` throws before `open` and after `send`. An exception in
    // here rejects `reply` with that exception, not with an `HttpFailure`.
    client.open(method, url)
    client.timeout = timeout
    client.withCredentials = withCredentials
    for (const [name, value] of Object.entries(headers)) client.setRequestHeader(name, value)
    client.send(method === 'GET' ? null : toBody(data, headers))
  })
  // Aborting a running call rejects `reply` with `request:fail abort`. After the reply has arrived
  // it changes nothing.
  return { reply, abort: () => client.abort() }
}

/**
 * Unlike `http`, this treats any status but 200 as a failure, even 206. It rejects with an `Error`
 * or with what `fetch` throws, so callers can't rely on `errMsg`.
 */
export async function download(
  url: string, headers: Record<string, string> = {}, signal?: AbortSignal, failure = '下载失败, statusCode',
) {
  const reply = await fetch(url, { headers, signal })
  if (reply.status !== 200) throw new Error(`${failure}: ${reply.status}`)
  return reply.blob()
}
