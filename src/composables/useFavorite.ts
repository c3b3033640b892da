/*
 * Switches an offer's favourite flag through the server, with `runToggle` controlling the runs.
 * The page changes only after the call has succeeded.
 */
import type { Ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { runToggle } from './runOnce'

export function useFavorite<Offer extends { favorite?: boolean }>(
  offer: Ref<Offer | undefined>, add: () => Promise<unknown>, remove: () => Promise<unknown>,
) {
  return runToggle(async () => {
    const favorite = !offer.value!.favorite
    await (favorite ? add() : remove())
    // Spreads the offer as it is after the call, so other fields that changed meanwhile are kept.
    offer.value = { ...offer.value!, favorite }
    toast(favorite ? '收藏成功' : '取消收藏成功')
  })
}
