/** Says aloud what was paid, one payment after the other. */
import { appEvents } from '@/platform/appEvents'
import { speech } from '@/platform/speech'
import { within } from '@/platform/timers'

/** A voice that never ends must not keep the next payment waiting. */
const longest = 30000

let last = Promise.resolve()

async function say(text: string) {
  try {
    await within(longest, (await speech()).speak(text))
  } catch (error) {
    console.warn('at services/push/voiceAnnouncement: 播放收款语音失败', error)
  }
}

export const voiceAnnouncer = {
  init() {
    appEvents.on('onPaymentReceived', ({ text, content }) => {
      const words = text || content
      if (words) last = last.then(() => say(words))
      else console.warn('at services/push/voiceAnnouncement: 收款消息没有文字')
    })
  },
}
