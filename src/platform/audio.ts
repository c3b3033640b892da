/*
 * Plays a sound held in memory through a temporary address, and settles when the sound ends, fails
 * or is stopped.
 */
import { defineService } from './service'

interface AudioPlayer {
  play: (sound: Blob, stop?: AbortSignal) => Promise<void>
}

export const audioPlayer = defineService<AudioPlayer>(() => ({
  async play(sound, stop) {
    const address = URL.createObjectURL(sound)
    const player = new Audio(address)
    try {
      await new Promise<void>((resolve, reject) => {
        player.onended = () => resolve()
        player.onerror = () => reject(new Error('the sound can\'t be played'))
        // Pausing doesn't fire `ended`, so an abort has to resolve the promise itself; the caller
        // sees a normal end.
        stop?.addEventListener('abort', () => {
          player.pause()
          resolve()
        })
        player.play().catch(reject)
      })
    } finally {
      URL.revokeObjectURL(address)
    }
  },
}))
