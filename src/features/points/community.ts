import { computed } from 'vue'
import { modal } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { store } from '@/store'

/** Every page about points shows the same community, the one whose figure stands on the me tab. */
export const pointsCommunity = computed(() => store.curSelectedCommunity.communityId ?? '')

/** Returns whether there is a community. If there is none, the user can choose one. */
export async function hasCommunity() {
  if (pointsCommunity.value) return true
  const { confirm } = await modal({ title: '提示', text: '请先选择小区', confirmText: '我知道了' })
  if (confirm) await push('/pagesSub/house/house-select/houseSelectPage')
  return false
}
