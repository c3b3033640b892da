/**
 * Some addresses sign the user in at an outside site but soon expire, so the phone stores how to make new ones. This data never comes from
 * a link, because anybody can write a link.
 */
import { loadModule } from '@/platform/release'
import { getStorage, setStorage } from '@/platform/storage'
import { userPhone } from '@/services/session/userPhone'
import { userKey } from '@/store/userKey'

export type Entrance = { appId: string, redirect: string } | { merchant: object } | 'phone'

type Entrances = { url: string, entrance: Entrance }[]
const key = () => userKey('entrances')
const entrances = () => getStorage<Entrances>(key()) || []
const unopened = new Set<string>()

export function storeEntrance(url: string, entrance: Entrance) {
  unopened.add(url)
  setStorage(key(), [...entrances(), { url, entrance }].slice(-10))
}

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

export const toFreshAddress = async (url: string) => unopened.delete(url) ? url : renewAddress(url).catch(() => url)
