import type { ChildcareClass, ChildcarePackage } from './api/childcare'
import { firstGiven } from '@/utils/shapes'

export const notConfiguredText = '该社区未配置托育服务'
export const fullText = '机构名额不足，无法预约'

export const ageText = (min?: number, max?: number) =>
  max ? `${min ?? 0} - ${max} 个月` : min ? `${min} 个月以上` : ''

export const vacancyOf = (vacancy: number) =>
  vacancy <= 3 ? { text: `仅剩${vacancy}名`, color: 'red' } : { text: `剩余${vacancy}名`, color: 'green' }

export const isFull = ({ vacancy }: ChildcareClass) => Number(vacancy) === 0

export const perUnit = ({ priceUnit }: ChildcarePackage) => priceUnit ? `/${priceUnit}` : ''

/** The server has two fields for each picture, and one of them may be empty. */
export const pictureOf = (...addresses: (string | undefined)[]) => firstGiven(...addresses) ?? ''
