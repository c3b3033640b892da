import { getMyAppMenuList } from '@/api/service'
import type { PhoneRecord } from './phoneRecords'

/** Families' and carers' requests are for those on whose workbench the service has put the pages for them. Others find samples. */
export async function recordsToManage<Kept extends PhoneRecord>(pages: string, { all }: { all: () => Kept[] }) {
  const menus = await getMyAppMenuList()
  const isManager = menus.some(({ menuRoute }) => menuRoute?.startsWith(pages))
  return all().filter(({ userId }) => isManager || !userId)
}
