/** Reads incoming payments aloud, one after the other. */
import { getSpeech } from '@/api/speech'
import { createUserCheck } from '@/api/token'
import { appEvents } from '@/platform/appEvents'
import { audioPlayer } from '@/platform/audio'
import { withTimeLimit } from '@/platform/timers'
import { store } from '@/store'

/** After this time, in ms, the next payment is read aloud even if the sound before it hasn't ended. */
const timeLimit = 30000

let last = Promise.resolve()

/** Reads a text aloud. The promise resolves when the sound has ended or failed. */
async function playTtsText(text: string) {
  try {
    await withTimeLimit(timeLimit, async signal => (await audioPlayer()).play(await getSpeech(text, signal), signal))
  } catch (error) {
    console.warn('播放收款语音失败', (error as Error).message)
  }
}

export const voiceAnnouncer = {
  init() {
    appEvents.on('onPaymentReceived', ({ text, content }) => {
      const words = text || content
      const isSameUser = createUserCheck()
      // The payments are read one after another. A payment isn't read if another user has signed in before its turn.
      if (words) last = last.then(async () => store.token && isSameUser() ? playTtsText(words) : undefined)
      else console.warn('收款消息没有文字')
    })
  },
}
