/**
 * Asks the mini-program that holds the app. Its page covers the app, and its answer comes in the address with which the app shows
 * again. That adds an entry to the browser's history or restarts the app; the page stack isn't affected.
 */
import { bridgePage, type BridgeAnswer, type BridgeQuery } from './contract'
import { lifecycle, timeInApp } from './lifecycle'
import { formatAddress, parseAddress } from './pages/address'
import { getStorage, setStorage } from './storage'
import { wait } from './timers'

type Asked = Omit<BridgeQuery, 'returnUrl' | 'requestId'>
/** The id is secret. `entry` is the state of the browser's history at that time. */
interface Question { id: string, entry: unknown, asked: Asked }
const key = 'askedMiniProgram'

let hear: ((answer: BridgeAnswer) => void) | undefined
/** An answer that came too late, as after a restart. It is used once if the same question comes again soon. */
let spare: { answer: BridgeAnswer, asked?: Asked, at: number } | undefined
const answerLasts = 240_000
const isAnswered = (question: Asked) =>
  spare && performance.now() - spare.at < answerLasts && JSON.stringify(spare.asked) === JSON.stringify(question)
/** WeChat has reported a payment, but after a restart or too late, so that no code was waiting for it. */
let isPaidUnheard = false
let tellPaid = (): void => void (isPaidUnheard = true)
export function onPaidAnswer(tell: () => void) {
  tellPaid = tell
  if (isPaidUnheard) tell()
  isPaidUnheard = false
}
export const hasLoginCode = () => Boolean(isAnswered({ action: 'requestCode' }) && spare?.answer.mp_code)

/** The question came from an outside page, which will ask again when it opens. The kept answer prevents a second payment. */
const isAskedAgain = () => location.hash.includes(bridgePage)

/** If the address is an answer, this returns the history's earlier state and a function that passes the answer on. */
export function readAnswer(address: string) {
  const { path, query } = parseAddress(address)
  if (path || !query._mp_ts) return
  const { id, entry, asked } = Object(getStorage(key)) as Partial<Question>
  const answer = query as unknown as BridgeAnswer
  return {
    entry,
    pass() {
      // Anybody can write such a link, so it only counts if the app has asked.
      if (!id || answer.mp_request_id !== id) return
      if (hear) hear(answer)
      else if (answer.mp_code || isAskedAgain()) spare = { answer, asked, at: performance.now() }
      else if (answer.mp_pay_status === 'success') tellPaid()
    },
  }
}

/** Settles when the app shows again. Some web views don't report that; then a touch proves it. */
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

/** Asks the mini-program. The answer is empty if the user comes back without one. Rejects if the mini-program can't be asked. */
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
