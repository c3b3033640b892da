import mpegts from 'mpegts.js'
import { playVideo as start } from './media'
import { rejectAfter } from './timers'

/** A camera that sends nothing for this many ms is treated as broken, even if the connection is open. */
const patience = 10_000

/** Replaces the library's own connection, which would stay open after the user leaves a stream that sends nothing. */
class Connection extends mpegts.BaseLoader {
  readonly #leaving = new AbortController()

  constructor() {
    super('live')
  }

  isWorking() {
    return !this.#leaving.signal.aborted
  }

  abort() {
    this.#leaving.abort()
  }

  async open({ url }: mpegts.MediaSegment) {
    const { signal } = this.#leaving
    try {
      const { ok, status, body } = await rejectAfter(patience, fetch(url, { signal }))
      if (!ok) throw new Error(`the server answers ${status}`)
      const reader = body!.getReader()
      for (let received = 0; ;) {
        const { value } = await rejectAfter(patience, reader.read())
        if (!value) throw new Error('the stream has ended')
        const before = received
        received += value.length
        this.onDataArrival(value.buffer, before, received)
      }
    } catch (error) {
      if (signal.aborted) return
      this.abort()
      // The library's type is wrong here.
      this.onError(mpegts.LoaderErrors.EXCEPTION as never, { code: -1, msg: String(error) })
    }
  }
}

export async function play(video: HTMLVideoElement, url: string, stop: AbortSignal) {
  if (stop.aborted) return
  if (!mpegts.isSupported()) throw new DOMException('this browser plays no streams', 'NotSupportedError')
  const player = mpegts.createPlayer({ type: 'flv', isLive: true, url }, {
    customLoader: Connection,
    liveBufferLatencyChasing: true,
    liveBufferLatencyMaxLatency: 4,
    liveBufferLatencyMinRemain: 1,
  })
  try {
    await new Promise<void>((resolve, reject) => {
      stop.addEventListener('abort', () => resolve())
      player.on(mpegts.Events.ERROR, (type, detail, info) => reject(
        new DOMException(`${detail}: ${info?.msg ?? info}`, type === mpegts.ErrorTypes.MEDIA_ERROR ? 'NotSupportedError' : 'NetworkError'),
      ))
      player.attachMediaElement(video)
      player.load()
      void start(video)
    })
  } finally {
    player.destroy()
  }
}
