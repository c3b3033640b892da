import { getMyAppMenuList } from '@/api/service'
import { parseAddress } from '@/platform/pages'
import { isSample, realOrSamples, type PhoneRecord } from './phoneRecords'

/**
 * Lists the records of all users for a manager. Other users only get samples. Managers have a menu entry whose link begins with
 * `managerPages`.
 */
export async function recordsToManage<Kept extends PhoneRecord>(managerPages: string, { listAll }: { listAll: () => Kept[] }) {
  const menus = await getMyAppMenuList()
  const isManager = menus.some(({ menuRoute }) => `/${parseAddress(menuRoute ?? '').path}`.startsWith(managerPages))
  return realOrSamples(listAll().filter(record => isManager || isSample(record)))
}
