import { createParser } from 'eventsource-parser'

interface EventStream {
  /** Rejects if the connection breaks or the app stops the stream. */
  ended: Promise<void>
  stop: () => void
}

interface EventStreamOptions {
  headers: Record<string, string>
  data: unknown
  onText: (text: string) => void
}

const longest = 300_000
const longestPause = 120_000

/** Sends the call one time, even if the connection breaks, because the server may already have acted on the call. */
export function postForEvents(url: string, { headers, data, onText }: EventStreamOptions): EventStream {
  const abort = new AbortController()
  const stop = () => abort.abort()
  const limit = setTimeout(stop, longest)
  let pause = setTimeout(stop, longestPause)

  async function read() {
    const reply = await fetch(url, {
      method: 'POST',
      headers: { ...headers, 'Content-Type': 'application/json', 'Accept': 'text/event-stream' },
      body: JSON.stringify(data),
      signal: abort.signal,
    })
    const isStream = reply.headers.get('content-type')?.includes('text/event-stream')
    if (!reply.ok || !reply.body || !isStream) throw new Error(`no stream, but status ${reply.status}`)
    const parser = createParser({ onEvent: event => onText(event.data) })
    const reader = reply.body.pipeThrough(new TextDecoderStream()).getReader()
    for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
      clearTimeout(pause)
      pause = setTimeout(stop, longestPause)
      parser.feed(piece.value)
    }
  }

  const ended = read().finally(() => [limit, pause].forEach(clearTimeout))
  return { ended, stop }
}
