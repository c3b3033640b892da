/** How the child-care pages read what an institution says of itself. */
import { firstGiven } from '@/utils/shapes'

export const notConfiguredText = '该社区未配置托育服务'

export const ageText = (min?: number, max?: number) => `${min ?? 0} - ${max ?? 0} 个月`

/** Few places are a warning. */
export const vacancyOf = (vacancy = 0) =>
  vacancy <= 3 ? { text: `仅剩${vacancy}名`, color: 'red' } : { text: `剩余${vacancy}名`, color: 'green' }

/** A picture has two fields: its whole address, and an older one. */
export const pictureOf = (...addresses: (string | undefined)[]) => firstGiven(...addresses) ?? ''
