import { bridgePage, type BridgeAnswer, type BridgeQuery } from './contract'
import { lifecycle, timeInApp } from './lifecycle'
import { formatAddress, parseAddress } from './pages/address'
import { getStorage, setStorage } from './storage'
import { wait } from './timers'

type Asked = Omit<BridgeQuery, 'returnUrl' | 'requestId'>
/** `entry` is the state of the browser's history when the app asked. */
interface Question {
  /** Missing once the question is answered. */
  id?: string
  entry: unknown
  asked: Asked
}
const key = 'askedMiniProgram'

let resolveAnswer: ((answer: BridgeAnswer) => void) | undefined
/** An answer that came late, for example after a restart. If the app soon repeats its question, it gets this answer. */
let lateAnswer: { answer: BridgeAnswer, asked?: Asked, at: number } | undefined
const answerLasts = 240_000
const isAnswered = (question: Asked) =>
  lateAnswer && performance.now() - lateAnswer.at < answerLasts && JSON.stringify(lateAnswer.asked) === JSON.stringify(question)
let unreported: BridgeAnswer | undefined
let reportPayment = (answer: BridgeAnswer): void => void (unreported = answer)
/** The listener runs when WeChat reports the end of a payment for which no part of the app is waiting, such as after a reload. */
export function onPaymentReported(listener: (answer: BridgeAnswer) => void) {
  reportPayment = listener
  if (unreported) listener(unreported)
  unreported = undefined
}
export const hasLoginCode = () => Boolean(isAnswered({ action: 'requestCode' }) && lateAnswer?.answer.mp_code)

/** The mini-program may load its last address again. Without this, the same answer would then end another payment. */
const closeQuestion = () => setStorage(key, { ...getStorage<Question>(key), id: undefined })

/** After a restart, the payment page repeats its question and gets the late answer, so that the user doesn't pay twice. */
const isPaymentPageOpen = () => location.hash.includes(bridgePage)
/** That page pays for outside sites, so its payments aren't the app's own. */
const isFromPaymentPage = (entry: unknown) => JSON.stringify(entry ?? null).includes(bridgePage)

export function parseMiniProgramAnswer(address: string) {
  const { path, query } = parseAddress(address)
  if (path || !query._mp_ts) return
  const { id, entry, asked } = Object(getStorage(key)) as Partial<Question>
  const answer = query as unknown as BridgeAnswer
  return {
    entry,
    deliver() {
      // Anybody can write a link with an answer, so the app ignores answers to questions that it hasn't asked.
      if (!id || answer.mp_request_id !== id) return
      if (!resolveAnswer && (answer.mp_code || isPaymentPageOpen())) return void (lateAnswer = { answer, asked, at: performance.now() })
      closeQuestion()
      if (resolveAnswer) resolveAnswer(answer)
      else if (asked?.action === 'requestPayment' && !isFromPaymentPage(entry)) reportPayment(answer)
    },
  }
}

/** Settles when the user is back in the app. Some web views don't report this, so a touch also ends the wait. */
function untilSeen() {
  const begun = performance.now()
  return new Promise<void>((resolve) => {
    const touched = () => void (timeInApp() && performance.now() - begun > 1500 && end())
    const forget = lifecycle.on('show', end)
    window.addEventListener('pointerdown', touched, { capture: true })
    function end() {
      forget()
      window.removeEventListener('pointerdown', touched, { capture: true })
      resolve()
    }
  })
}

export async function askMiniProgram(question: Asked): Promise<Partial<BridgeAnswer>> {
  const known = isAnswered(question) && lateAnswer
  lateAnswer = undefined
  if (known) {
    closeQuestion()
    return known.answer
  }

  const { default: wx } = await import('weixin-js-sdk')
  const id = crypto.getRandomValues(new Uint32Array(4)).join('')
  setStorage(key, { id, entry: history.state, asked: question } satisfies Question)
  const returnUrl = `${location.href.split('#')[0]}#/`
  const url = formatAddress({ path: bridgePage.slice(1), query: { ...question, returnUrl, requestId: id } })
  const answered = new Promise<BridgeAnswer>((resolve, reject) => {
    resolveAnswer = resolve
    wx.miniProgram.navigateTo({ url, fail: reject })
  })
  // The answer may arrive a moment after the user has come back to the app.
  const noAnswer = untilSeen().then(() => wait(3000)).then(() => ({}))
  return Promise.race([answered, noAnswer]).finally(() => (resolveAnswer = undefined))
}
