/**
 * Addresses that sign the user in at an outside site work only once or for some minutes. After a restart, or for the phone's browser,
 * the app has to make a new one. So it stores here how each address was made; the address of a page can't be trusted with that.
 */
import { loadForUser } from '@/platform/release'
import { getStorage, setStorage } from '@/platform/storage'
import { userPhone } from '@/services/session/userPhone'
import { ownKey } from '@/store/ownKey'

/** The way in which an address was made: by single sign-on, by the user's phone number, or with data for the mall. */
export type Entrance = { appId: string, redirect: string } | { merchant: object } | 'phone'

type Entrances = { url: string, entrance: Entrance }[]
const key = () => ownKey('entrances')
const entrances = () => getStorage<Entrances>(key()) || []
const unused = new Set<string>()

export function storeEntrance(url: string, entrance: Entrance) {
  unused.add(url)
  setStorage(key(), [...entrances(), { url, entrance }].slice(-10))
}

/** Returns a new address for the same page. Addresses that sign nobody in stay. */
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

/** Returns the address if it hasn't been used yet, else a new one. */
export const toFreshAddress = async (url: string) => unused.delete(url) ? url : renewAddress(url).catch(() => url)
