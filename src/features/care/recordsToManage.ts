import { getMyAppMenuList } from '@/api/service'
import { parseAddress } from '@/platform/pages'
import { isSample, realOrSamples, type PhoneRecord } from './phoneRecords'

/**
 * Lists the records of all users if this user is a manager. A manager is a user whose workbench has a link to `pages`. Other users only get
 * samples.
 */
export async function recordsToManage<Kept extends PhoneRecord>(pages: string, { listAll }: { listAll: () => Kept[] }) {
  const menus = await getMyAppMenuList()
  const isManager = menus.some(({ menuRoute }) => `/${parseAddress(menuRoute ?? '').path}`.startsWith(pages))
  return realOrSamples(listAll().filter(record => isManager || isSample(record)))
}
