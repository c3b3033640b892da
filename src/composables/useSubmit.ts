import { computed, inject, provide, ref, type InjectionKey, type Ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { back } from '@/platform/pages'
import { runOnce } from './runOnce'
import type { useDraft } from './useDraft'
import { useLeave } from './useLeave'
import { useSend, type Sending } from './useSend'

interface SentForm {
  /** True if the form has been sent and its page is still open. Then its button leaves the page. */
  isStillOpen: Readonly<Ref<boolean>>
  leavePage: ReturnType<typeof runOnce<[]>>
}
const sentKey: InjectionKey<SentForm> = Symbol('sent')
export const useSent = () => inject(sentKey, undefined)

interface Submission<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked>
  extends Sending<Given, Sent, Row, Checked> {
  draft?: Sending<Given, Sent, Row>['draft'] & Pick<ReturnType<typeof useDraft>, 'hasArrived'>
}

/** Sends a whole form like `useSend`, and then leaves the page. Until the page closes, the form is locked. */
export function useSubmit<Given extends unknown[], Sent extends object, Row extends { id?: string }, Checked = void>(
  { draft, successToast, onSaved, leave: go = back, leaveDelay, ...sending }: Submission<Given, Sent, Row, Checked>,
) {
  const leave = useLeave(go)
  const isSentButOpen = ref(false)
  const isSent = () => isSentButOpen.value || Boolean(draft?.hasArrived.value)
  const leavePage = async (ms?: number) => void (isSentButOpen.value = !await leave(ms))

  const run = useSend({
    ...sending,
    draft,
    async onSaved(sent) {
      if (successToast) toast(successToast)
      if (onSaved) await onSaved(sent)
      isSentButOpen.value = true
      await leavePage(leaveDelay)
      if (!successToast && isSentButOpen.value) toast('提交成功')
    },
  })
  provide(sentKey, { isStillOpen: computed(() => isSent() && !run.busy), leavePage: runOnce(() => leavePage()) })
  const submit = async (...given: Given) => isSent() || run(...given)
  return Object.defineProperty(submit, 'busy', { get: () => run.busy || isSent() }) as typeof run
}
