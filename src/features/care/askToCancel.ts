import { modal, toast } from '@/platform/dialogs'
import { cancelCareRequest, type CareKind } from './careRequests'

/** Answers whether it was to be cancelled: the request may have moved on meanwhile. Whoever has been told of it must be told again. */
export async function askToCancel(kind: CareKind, id: string) {
  const { confirm } = await modal({ title: '提示', text: '确定要取消该服务申请吗？如果已经打过电话，请再打一次告诉物业。' })
  if (confirm && cancelCareRequest(kind, id)) toast({ text: '取消成功', icon: 'success' })
  return confirm
}
