import { getMyAppMenuList } from '@/api/service'
import { parseAddress } from '@/platform/pages'
import { isSample, realOrSamples, type PhoneRecord } from './phoneRecords'

/** Lists the records of all users if the user's menu has a link that begins with `managerPages`, and otherwise only samples. */
export async function recordsToManage<Kept extends PhoneRecord>(managerPages: string, { listAll }: { listAll: () => Kept[] }) {
  const menus = await getMyAppMenuList()
  const isManager = menus.some(({ menuRoute }) => `/${parseAddress(menuRoute ?? '').path}`.startsWith(managerPages))
  return realOrSamples(listAll().filter(record => isManager || isSample(record)))
}
