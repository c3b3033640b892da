/** The phone's voice. */
import { defineService, nativePlugin } from './service'

export interface Speech {
  /** Settles when the text has been spoken. */
  speak: (text: string) => Promise<unknown>
}

/**
 * Unlike `Speech`, the plug-in wants the language with each text.
 */
interface SpeechPlugin {
  speak: (options: { text: string, lang: string }) => Promise<void>
}

const lang = 'zh-CN'

const inBrowser: Speech = {
  // The browser reports the end through events, so these settle the promise. An error event
  // carries only a code, which becomes the message.
  speak: text => new Promise((resolve, reject) => {
    const utterance = Object.assign(new SpeechSynthesisUtterance(text), { lang })
    utterance.onend = resolve
    utterance.onerror = ({ error }) => reject(new Error(error))
    speechSynthesis.speak(utterance)
  }),
}

export const speech = defineService<Speech>(() => {
  const plugin = nativePlugin<SpeechPlugin>('Speech')
  // The plug-in is wrapped in a plain object, because `defineService` awaits its service and would
  // take the plug-in itself for a promise.
  return plugin ? { speak: text => plugin.speak({ text, lang }) } : inBrowser
})
