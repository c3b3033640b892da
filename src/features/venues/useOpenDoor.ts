import { runOnce } from '@/composables/runOnce'
import { pageDialogs, toast } from '@/platform/dialogs'

/** The app never repeats the request, because the door could open a second time after the user has gone in. */
export function useOpenDoor(
  booking: () => { id?: string }, openDoor: (id: string) => Promise<unknown>, afterwards: () => unknown, { needsConfirmation = true } = {},
) {
  const { modal, showLoading } = pageDialogs()
  return runOnce(async () => {
    const { id } = booking()
    if (!id) return toast('预约ID缺失')
    if (needsConfirmation && !(await modal({ title: '开门提示', text: '是否确认开门？' })).confirm) return
    const hideLoading = showLoading('开门中')
    await openDoor(id).finally(hideLoading)
    toast({ text: '开门成功', icon: 'success' })
    await afterwards()
  })
}
