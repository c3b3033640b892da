/** Plays live streams (FLV over HTTP). */
import { defineService } from './service'

interface LivePlayer {
  /** Shows a stream until it is stopped. Rejects when it breaks off, with a "NotSupportedError" if this phone can't play it. */
  play: (video: HTMLVideoElement, address: string, stop: AbortSignal) => Promise<void>
}

export const livePlayer = defineService<LivePlayer>(() => import('./flvPlayer'))
