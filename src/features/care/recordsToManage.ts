/*
 * Filters stored records by the user's role, which it reads from the app's menu: managers get all
 * records, others just samples.
 */
import { getMyAppMenuList } from '@/api/service'
import { parseAddress } from '@/platform/pages'
import { isSample, realOrSamples, type PhoneRecord } from './phoneRecords'

/** Only managers have a menu entry whose route begins with `managerPages`. */
export async function recordsToManage<Kept extends PhoneRecord>(managerPages: string, { listAll }: { listAll: () => Kept[] }) {
  const menus = await getMyAppMenuList()
  const isManager = menus.some(({ menuRoute }) => `/${parseAddress(menuRoute ?? '').path}`.startsWith(managerPages))
  // Samples disappear for a manager once there is a real record.
  return realOrSamples(listAll().filter(record => isManager || isSample(record)))
}
