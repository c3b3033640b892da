/*
 * Answers with the same fixed groups of phone numbers for the first two communities and with an
 * empty list for any other.
 */
import type { HotlineGroup } from '../../../src/features/property/api/communityHotline.ts'
import type { Sandbox } from '../../http.ts'

/**
 * The first element of a group is its name, and all further elements are pairs of label and
 * number.
 */
const groups: [name: string, ...entries: [label: string, mobile: string][]][] = [
  ['物业服务', ['客服中心（24 小时）', '0571-8666-0100'], ['工程报修', '0571-8666-0102'], ['监控中心', '0571-8666-0110']],
  ['社区服务', ['社区居委会', '0571-8651-2036'], ['网格员 沈丽', '138-5712-0468'], ['社区卫生服务中心', '0571-8651-2120']],
  ['水电燃气', ['供水热线', '0571-96390'], ['供电服务', '95598'], ['燃气抢修', '0571-967266']],
  ['便民服务', ['开锁换锁 周师傅', '139-5801-2277'], ['家电维修 吴师傅', '137-3542-9016'], ['ETC 服务', '95022']],
]

export function serviceHotlines({ world, get }: Sandbox) {
  get('/app/communityServiceHotline/list', ({ query }): HotlineGroup[] => {
    const isListed = world.communities.slice(0, 2).some(({ id }) => id === query.communityId)
    return isListed ? groups.map(([name, ...entries]) => ({ name, list: entries.map(([label, mobile]) => ({ label, mobile })) })) : []
  })
}
