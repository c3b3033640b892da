/** Reads the record of a child-care institution. */
import type { ChildcareClass, ChildcarePackage } from './api/childcare'
import { firstGiven } from '@/utils/shapes'

export const notConfiguredText = '该社区未配置托育服务'
export const fullText = '机构名额不足，无法预约'

/** Returns a text for the children's ages, from the youngest to the oldest, in months. */
export const ageText = (min?: number, max?: number) =>
  max ? `${min ?? 0} - ${max} 个月` : min ? `${min} 个月以上` : ''

/** Returns the text and colour for the number of places that are left. */
export const vacancyOf = (vacancy: number) =>
  vacancy <= 3 ? { text: `仅剩${vacancy}名`, color: 'red' } : { text: `剩余${vacancy}名`, color: 'green' }

export const isFull = ({ vacancy }: ChildcareClass) => Number(vacancy) === 0

/** Returns the unit that follows a price, such as "/月". */
export const perUnit = ({ priceUnit }: ChildcarePackage) => priceUnit ? `/${priceUnit}` : ''

/** Returns the first address that isn't empty. The server has two fields for each picture. */
export const pictureOf = (...addresses: (string | undefined)[]) => firstGiven(...addresses) ?? ''
