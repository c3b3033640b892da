/**
 * Some addresses sign the user in at an outside site but soon expire, so the phone stores how to make new ones. This data never comes from
 * a link, because anybody can write a link.
 */
import { loadModule } from '@/platform/release'
import { getStorage, setStorage } from '@/platform/storage'
import { userPhone } from '@/services/session/userPhone'
import { userKey } from '@/store/userKey'

/** How an address signs the user in: by single sign-on, with data for the mall, or with the user's phone number. */
export type Entrance = { appId: string, redirect: string } | { merchant: object } | 'phone'

type Entrances = { url: string, entrance: Entrance }[]
const key = () => userKey('entrances')
const entrances = () => getStorage<Entrances>(key()) || []
/** Addresses that the app has made but not opened yet. */
const unopened = new Set<string>()

export function storeEntrance(url: string, entrance: Entrance) {
  unopened.add(url)
  setStorage(key(), [...entrances(), { url, entrance }].slice(-10))
}

/** Returns a new address for the same page. An address that doesn't sign the user in stays the same. */
export async function renewAddress(url: string) {
  const entrance = entrances().find(known => known.url === url)?.entrance
  if (!entrance) return url
  const { encryptPhoneToken, generateMerchantToken, requestSsoAddress } = await loadModule(() => import('./thirdPartyAuth'))
  if (typeof entrance === 'object' && 'appId' in entrance) return (await requestSsoAddress(entrance)).data || url
  const uid = await userPhone()
  if (!uid) return url
  const token = entrance === 'phone' ? encryptPhoneToken(uid) : generateMerchantToken({ uid, ...entrance.merchant })
  return url.replace(/^(.*[?&]token=)[^&#]*/s, (_, before: string) => before + encodeURIComponent(token))
}

/** Returns the same address if it hasn't been used yet. Otherwise it returns a new one. */
export const toFreshAddress = async (url: string) => unopened.delete(url) ? url : renewAddress(url).catch(() => url)
