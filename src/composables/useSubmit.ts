import { computed, inject, provide, ref, type InjectionKey, type Ref } from 'vue'
import { createUserCheck } from '@/api/token'
import { toast, type ToastOptions } from '@/platform/dialogs'
import { back, useFailureReport } from '@/platform/pages'
import { sendOnce, type Arrival } from '@/services/sendOnce'
import { runOnce } from './runOnce'
import { useArrival } from './useArrival'
import type { useDraft } from './useDraft'
import { useLeave } from './useLeave'

interface Way<Given extends unknown[], Sent extends object, Row extends { id?: string }> {
  /** What is to be sent, of what the form gives. Nothing goes out when there is none: by then the user knows why. */
  record: (...given: Given) => Sent | undefined | Promise<Sent | undefined>
  /** False: it wasn't wanted after all. */
  send: (record: Sent) => Promise<unknown>
  /** For what would stand twice if it were sent again after a lost answer: a new record, not a change. */
  once?: Arrival<Sent, Row>
  /** What was typed, as `useDraft` keeps it. */
  draft?: Pick<ReturnType<typeof useDraft>, 'key' | 'send' | 'forget' | 'hasArrived'>
  /** What the user reads then. Where it leads may say enough; who has left hears it all the same. */
  done?: string | ToastOptions
  /** So many ms to read it. */
  pause?: number
  /** Where it leads, by default back. */
  leave?: () => Promise<unknown>
}

/** After a form has been sent, and until the page opens that it leads to: the one thing left to do is to go there. */
interface Sent {
  stays: Readonly<Ref<boolean>>
  view: ReturnType<typeof runOnce<[]>>
}
const sentKey: InjectionKey<Sent> = Symbol('sent')
/** For what holds a form's buttons. */
export const useSent = () => inject(sentKey, undefined)

/**
 * A form's way out: one run at a time, nothing sent twice, and what was typed is kept until it has arrived. From then on the
 * form stays busy until it has led on.
 */
export function useSubmit<Given extends unknown[], Sent extends object, Row extends { id?: string }>(
  { record, send, once, draft, done, pause, leave: go = back }: Way<Given, Sent, Row>,
) {
  const leave = useLeave(go)
  if (once) useArrival(once)
  const reportFailure = useFailureReport()

  const isLeading = ref(false)
  const isSent = () => isLeading.value || Boolean(draft?.hasArrived.value)
  const leadOn = async (ms?: number) => void (isLeading.value = !await leave(ms))

  const run = runOnce(async (...given: Given) => {
    const isSameUser = createUserCheck()
    const sent = isSent() ? undefined : await record(...given)
    if (!sent || !isSameUser()) return
    draft?.send()
    if (await (once ? sendOnce(sent, send, { draft, ...once }) : send(sent)) === false) return reportFailure()
    draft?.forget()
    if (done) toast(done)
    isLeading.value = true
    await leadOn(pause)
    if (!done && isLeading.value) toast('提交成功')
  })
  provide(sentKey, { stays: computed(() => isSent() && !run.busy), view: runOnce(() => leadOn()) })
  return Object.defineProperty((...given: Given) => run(...given), 'busy', { get: () => run.busy || isSent() }) as typeof run
}
