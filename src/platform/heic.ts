import HeicReader from './heicReader?worker'
import type { HttpFailure } from './http'
import { rejectAfter } from './timers'

/** In ms. */
const timeLimit = 60_000

async function draw(photo: File) {
  const reader = new HeicReader()
  const answer = () => rejectAfter(timeLimit, new Promise<ImageBitmap | undefined>((resolve, reject) => {
    reader.onmessage = ({ data }) => resolve(data)
    reader.onerror = reject
  }))
  try {
    await answer().catch(() => Promise.reject({ errMsg: 'heic:fail network' } satisfies HttpFailure))
    reader.postMessage(photo)
    return await answer().catch(() => undefined)
  } finally {
    reader.terminate()
  }
}

let lastPhoto: Promise<unknown> = Promise.resolve()

/**
 * Draws a photo that the browser itself can't draw. Returns nothing if it is damaged. If the reader doesn't load, this rejects as `http`
 * does without a network.
 */
export function drawHeic(photo: File) {
  // One after another, because a large photo takes 500 MB of memory.
  const drawn = lastPhoto.then(() => draw(photo))
  lastPhoto = drawn.catch(() => {})
  return drawn
}
