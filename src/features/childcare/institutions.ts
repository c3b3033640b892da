/** How the child-care pages read what an institution says of itself. */
import type { ChildcareClass, ChildcarePackage } from './api/childcare'
import { firstGiven } from '@/utils/shapes'

export const notConfiguredText = '该社区未配置托育服务'
export const fullText = '机构名额不足，无法预约'

/** Nothing when there are no ages. */
export const ageText = (min?: number, max?: number) =>
  max ? `${min ?? 0} - ${max} 个月` : min ? `${min} 个月以上` : ''

/** Few places are a warning. */
export const vacancyOf = (vacancy: number) =>
  vacancy <= 3 ? { text: `仅剩${vacancy}名`, color: 'red' } : { text: `剩余${vacancy}名`, color: 'green' }

export const isFull = ({ vacancy }: ChildcareClass) => Number(vacancy) === 0

/** What stands behind a price: "/月". */
export const perUnit = ({ priceUnit }: ChildcarePackage) => priceUnit ? `/${priceUnit}` : ''

/** A picture has two fields: its whole address, and an older one. */
export const pictureOf = (...addresses: (string | undefined)[]) => firstGiven(...addresses) ?? ''
