/**
 * Addresses at which an outside site knows the user. Each is good for one visit or for some minutes: the phone's browser needs
 * another one, and so does an app that has started anew. How an address was made is kept here and not in a page's own
 * address, which anybody may have written.
 */
import { loadForUser } from '@/platform/release'
import { getStorage, setStorage } from '@/platform/storage'
import { userPhone } from '@/services/session/userPhone'
import { ownKey } from '@/store/ownKey'

/** By a ticket of single sign-on, by the user's number, or by what the mall should know. */
export type Entrance = { appId: string, redirect: string } | { merchant: object } | 'phone'

type Entrances = { url: string, entrance: Entrance }[]
const key = () => ownKey('entrances')
const entrances = () => getStorage<Entrances>(key()) || []
const unused = new Set<string>()

export function storeEntrance(url: string, entrance: Entrance) {
  unused.add(url)
  setStorage(key(), [...entrances(), { url, entrance }].slice(-10))
}

/** An address that opens the same page once more; one that knows nobody stays as it is. */
export async function renewAddress(url: string) {
  const entrance = entrances().find(known => known.url === url)?.entrance
  if (!entrance) return url
  const { encryptPhoneToken, generateMerchantToken, requestSsoAddress } = await loadForUser(() => import('./thirdPartyAuth'))
  if (typeof entrance === 'object' && 'appId' in entrance) return (await requestSsoAddress(entrance)).data || url
  const uid = await userPhone()
  if (!uid) return url
  const token = entrance === 'phone' ? encryptPhoneToken(uid) : generateMerchantToken({ uid, ...entrance.merchant })
  return url.replace(/^(.*[?&]token=)[^&#]*/s, (_, before: string) => before + encodeURIComponent(token))
}

/** For a page that opens with this address: the address itself, unless it was used before the app started anew. */
export const toFreshAddress = async (url: string) => unused.delete(url) ? url : renewAddress(url).catch(() => url)
