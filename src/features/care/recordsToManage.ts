import { getMyAppMenuList } from '@/api/service'
import { parseAddress } from '@/platform/pages'
import { isSample, realOrSamples, type PhoneRecord } from './phoneRecords'

/** Families' and carers' requests are for those on whose workbench the service has put the pages for them. Others find samples. */
export async function recordsToManage<Kept extends PhoneRecord>(pages: string, { all }: { all: () => Kept[] }) {
  const menus = await getMyAppMenuList()
  const isManager = menus.some(({ menuRoute }) => `/${parseAddress(menuRoute ?? '').path}`.startsWith(pages))
  return realOrSamples(all().filter(record => isManager || isSample(record)))
}
