/**
 * Asks the mini-program around the app. Its page lies over the app meanwhile, and answers in the address with which the app is shown
 * again. That is a new entry of the history, or a new start: the page stack sees neither.
 */
import { bridgePage, type BridgeAnswer, type BridgeQuery } from './contract'
import { lifecycle, timeInApp } from './lifecycle'
import { formatAddress, parseAddress } from './pages/address'
import { getStorage, setStorage } from './storage'
import { wait } from './timers'

type Asked = Omit<BridgeQuery, 'returnUrl' | 'requestId'>
/** Nobody else knows the id. `entry` is what the history held then. */
interface Question { id: string, entry: unknown, asked: Asked }
const key = 'askedMiniProgram'

let hear: ((answer: BridgeAnswer) => void) | undefined
/** An answer that came when nobody was waiting any more, as after a new start. It serves who asks the same again: once, and soon. */
let spare: { answer: BridgeAnswer, asked?: Asked, at: number } | undefined
const answerLasts = 240_000
const isAnswered = (question: Asked) =>
  spare && performance.now() - spare.at < answerLasts && JSON.stringify(spare.asked) === JSON.stringify(question)
/** WeChat's "paid" that nobody was waiting for any more: the app has begun anew for it, or it came late. */
let isPaidUnheard = false
let tellPaid = (): void => void (isPaidUnheard = true)
export function onPaidAnswer(tell: () => void) {
  tellPaid = tell
  if (isPaidUnheard) tell()
  isPaidUnheard = false
}
export const hasLoginCode = () => Boolean(isAnswered({ action: 'requestCode' }) && spare?.answer.mp_code)

/** An outside page's question is asked again as soon as its page opens again: nobody is to pay twice for that. */
const isAskedAgain = () => location.hash.includes(bridgePage)

/** If the address is an answer: what the history held before it, and how to pass it on. */
export function readAnswer(address: string) {
  const { path, query } = parseAddress(address)
  if (path || !query._mp_ts) return
  const { id, entry, asked } = Object(getStorage(key)) as Partial<Question>
  const answer = query as unknown as BridgeAnswer
  return {
    entry,
    pass() {
      // Anybody can write such a link: where nothing was asked, nothing is answered.
      if (!id || answer.mp_request_id !== id) return
      if (hear) hear(answer)
      else if (answer.mp_code || isAskedAgain()) spare = { answer, asked, at: performance.now() }
      else if (answer.mp_pay_status === 'success') tellPaid()
    },
  }
}

/** A web view may not tell that it shows again. Then a touch does: nobody reaches the app while that page lies over it. */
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

/** The answer is empty when the user comes back without one. Rejects when nobody can be asked. */
export async function askMiniProgram(question: Asked): Promise<Partial<BridgeAnswer>> {
  const known = isAnswered(question) && spare
  spare = undefined
  if (known) return known.answer

  const { default: wx } = await import('weixin-js-sdk')
  const id = crypto.getRandomValues(new Uint32Array(4)).join('')
  setStorage(key, { id, entry: history.state, asked: question } satisfies Question)
  const returnUrl = `${location.href.split('#')[0]}#/`
  const url = formatAddress({ path: bridgePage.slice(1), query: { ...question, returnUrl, requestId: id } })
  const answered = new Promise<BridgeAnswer>((resolve, reject) => {
    hear = resolve
    wx.miniProgram.navigateTo({ url, fail: reject })
  })
  // The address comes a moment after the app shows.
  const silence = untilSeen().then(() => wait(3000)).then(() => ({}))
  return Promise.race([answered, silence]).finally(() => (hear = undefined))
}
