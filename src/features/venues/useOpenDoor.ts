import { useSend } from '@/composables/useSend'
import { toast } from '@/platform/dialogs'

/** Opens the door of a booked place. `afterwards` runs once it is open. */
export const useOpenDoor = (
  booking: () => { id?: string }, openDoor: (id: string) => Promise<unknown>, afterwards: () => unknown, { needsConfirmation = true } = {},
) => useSend({
  record() {
    const { id } = booking()
    if (id) return { id }
    toast('预约ID缺失')
  },
  ask: () => needsConfirmation ? { title: '开门提示', text: '是否确认开门？' } : undefined,
  send: ({ id }) => openDoor(id),
  stands: 'again',
  loading: '开门中',
  after() {
    toast({ text: '开门成功', icon: 'success' })
    return afterwards()
  },
})
