/*
 * Reads payment messages aloud, one after another in the order of their arrival.
 */
import { getSpeech } from '@/api/speech'
import { createUserCheck } from '@/api/token'
import { appEvents } from '@/platform/appEvents'
import { audioPlayer } from '@/platform/audio'
import { withTimeLimit } from '@/platform/timers'
import { store } from '@/store'

/** In ms. */
const timeLimit = 30000

/**
 * The end of the queue. `playTtsText` catches its own errors, so a failed announcement doesn't
 * block the next.
 */
let last = Promise.resolve()

async function playTtsText(text: string) {
  try {
    // Fetching the speech and playing it share one time limit and one signal.
    await withTimeLimit(timeLimit, async signal => (await audioPlayer()).play(await getSpeech(text, signal), signal))
  } catch (error) {
    console.warn('播放收款语音失败', (error as Error).message)
  }
}

export const voiceAnnouncer = {
  init() {
    appEvents.on('onPaymentReceived', ({ text, content }) => {
      const words = text || content
      // Created on arrival but asked when the turn comes, so a waiting message isn't read out to
      // the next user.
      const isSameUser = createUserCheck()
      if (words) last = last.then(async () => store.token && isSameUser() ? playTtsText(words) : undefined)
      else console.warn('收款消息没有文字')
    })
  },
}
