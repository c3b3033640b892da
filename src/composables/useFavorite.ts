import type { Ref } from 'vue'
import { runToggle } from './runOnce'

/** Returns a function that adds the service or the prepaid card on the page to the user's favourites, or removes it. */
export function useFavorite<Offer extends { favorite?: boolean }>(
  offer: Ref<Offer | undefined>, add: () => Promise<unknown>, remove: () => Promise<unknown>,
) {
  return runToggle(async () => {
    const favorite = !offer.value!.favorite
    await (favorite ? add() : remove())
    offer.value = { ...offer.value!, favorite }
  })
}
