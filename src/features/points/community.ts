import { computed } from 'vue'
import { modal } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { store } from '@/store'

/** All pages about points use this community. The points on the "me" tab are also those of this community. */
export const pointsCommunity = computed(() => store.curSelectedCommunity.communityId ?? '')

/** Returns whether the user has chosen a community. If not, a dialog leads them to the page where they can choose one. */
export async function hasCommunity() {
  if (pointsCommunity.value) return true
  const { confirm } = await modal({ title: '提示', text: '请先选择小区', confirmText: '我知道了' })
  if (confirm) await push('/pagesSub/house/house-select/houseSelectPage')
  return false
}
