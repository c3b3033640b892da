import { getMyAppMenuList } from '@/api/service'
import { parseAddress } from '@/platform/pages'
import { isSample, realOrSamples, type PhoneRecord } from './phoneRecords'

/** Lists the requests of all families or carers for a manager: a user who has `pages` on their workbench. Others get samples. */
export async function recordsToManage<Kept extends PhoneRecord>(pages: string, { listAll }: { listAll: () => Kept[] }) {
  const menus = await getMyAppMenuList()
  const isManager = menus.some(({ menuRoute }) => `/${parseAddress(menuRoute ?? '').path}`.startsWith(pages))
  return realOrSamples(listAll().filter(record => isManager || isSample(record)))
}
