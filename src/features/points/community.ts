/*
 * Tells which community's points apply and asks the user to choose one if there is none.
 */
import { computed } from 'vue'
import { pageDialogs } from '@/platform/dialogs'
import { push } from '@/platform/pages'
import { store } from '@/store'

/** Users have separate points in each community. */
export const pointsCommunity = computed(() => store.curSelectedCommunity.communityId ?? '')

/**
 * Resolves to false even after leading the user to the selection page, so the caller must stop
 * there and be started again later.
 */
export async function ensureCommunity() {
  const { modal } = pageDialogs()
  if (pointsCommunity.value) return true
  const { confirm } = await modal({ title: '提示', text: '请先选择小区', confirmText: '我知道了' })
  if (confirm) await push('/pagesSub/house/house-select/houseSelectPage')
  return false
}
