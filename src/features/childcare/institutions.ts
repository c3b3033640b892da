/** Reads the record of a child-care institution. */
import type { ChildcareClass, ChildcarePackage } from './api/childcare'
import { firstGiven } from '@/utils/shapes'

export const notConfiguredText = '该社区未配置托育服务'
export const fullText = '机构名额不足，无法预约'

/** Returns nothing if the record names no ages. */
export const ageText = (min?: number, max?: number) =>
  max ? `${min ?? 0} - ${max} 个月` : min ? `${min} 个月以上` : ''

/** Few free places show as a warning. */
export const vacancyOf = (vacancy: number) =>
  vacancy <= 3 ? { text: `仅剩${vacancy}名`, color: 'red' } : { text: `剩余${vacancy}名`, color: 'green' }

export const isFull = ({ vacancy }: ChildcareClass) => Number(vacancy) === 0

/** The text behind a price, such as "/月". */
export const perUnit = ({ priceUnit }: ChildcarePackage) => priceUnit ? `/${priceUnit}` : ''

/** A picture has two fields. The second is used if the first is empty. */
export const pictureOf = (...addresses: (string | undefined)[]) => firstGiven(...addresses) ?? ''
