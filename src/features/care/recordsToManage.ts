import { getMyAppMenuList } from '@/api/service'
import { parseAddress } from '@/platform/pages'
import { isSample, realOrSamples, type PhoneRecord } from './phoneRecords'

/**
 * Lists the records of all users for a manager. Other users only get samples. A manager is a user whose menu on the "me" tab has a link
 * that begins with `pages`.
 */
export async function recordsToManage<Kept extends PhoneRecord>(pages: string, { listAll }: { listAll: () => Kept[] }) {
  const menus = await getMyAppMenuList()
  const isManager = menus.some(({ menuRoute }) => `/${parseAddress(menuRoute ?? '').path}`.startsWith(pages))
  return realOrSamples(listAll().filter(record => isManager || isSample(record)))
}
