import { modal, toast } from '@/platform/dialogs'
import { cancelCareRequest, type CareKind } from './careRequests'

/** Answers whether it was to be cancelled: the request may have moved on meanwhile. Whoever has been told of it must be told again. */
export async function askToCancel(kind: CareKind, id: string) {
  const { confirm } = await modal({ title: '提示', text: '确定要取消该服务申请吗？如果已打电话告诉物业，请再打电话说明已取消。' })
  if (confirm && cancelCareRequest(kind, id)) toast({ text: '取消成功', icon: 'success' })
  return confirm
}
