import { pageDialogs, toast } from '@/platform/dialogs'
import { cancelCareRequest, type CareKind } from './careRequests'

/** Returns true if the user confirmed, even if it was too late to cancel. */
export async function confirmAndCancel(kind: CareKind, id: string) {
  const { confirm } = await pageDialogs().modal({ title: '提示', text: '确定要取消该服务申请吗？如果已打电话告诉物业，请再打电话说明已取消。' })
  if (confirm && cancelCareRequest(kind, id)) toast({ text: '取消成功', icon: 'success' })
  return confirm
}
