/** Plays live streams (FLV over HTTP). */
import { defineService } from './service'

interface LivePlayer {
  /** Shows a stream until `stop` is aborted. Rejects if the stream fails, with a "NotSupportedError" if the phone can't play it. */
  play: (video: HTMLVideoElement, address: string, stop: AbortSignal) => Promise<void>
}

export const livePlayer = defineService<LivePlayer>(() => import('./flvPlayer'))
