import { modal, toast } from '@/platform/dialogs'
import { runOnce } from './runOnce'

/** Deletes one of the user's records when they confirm it, and then has their list brought up to date. */
export const removal = (question: string, remove: (id: string) => Promise<unknown>, catchUp: () => unknown) =>
  runOnce(async ({ id }: { id?: string }) => {
    const { confirm } = await modal({ title: '提示', text: question })
    if (!confirm) return
    await remove(id!)
    toast({ text: '删除成功', icon: 'success' })
    await catchUp()
  })
