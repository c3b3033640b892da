import { defineService } from './service'

interface LivePlayer {
  /** Rejects with a "NotSupportedError" if the phone can't play the stream. */
  play: (video: HTMLVideoElement, address: string, stop: AbortSignal) => Promise<void>
}

export const livePlayer = defineService<LivePlayer>(() => import('./flvPlayer'))
