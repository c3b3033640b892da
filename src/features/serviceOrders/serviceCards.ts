/*
 * Supplies texts and pictures for service cards, with defaults for missing ones.
 */
import { envConfig } from '@/envConfig'
import { getImageUrl } from '@/utils/pictures'
import { firstGiven } from '@/utils/shapes'

export const defaultCardImage = getImageUrl('order/service-card.png')
export const cardArea = `${envConfig.SERVICE_CITY}部分区域`
export const cardOrderArea = `${envConfig.SERVICE_CITY}部分地区`

/**
 * "A" and "B" give "A｜B"; without a spec, the description is ignored too.
 */
export const specOf = ({ spec, description }: { spec?: string, description?: string }) =>
  spec ? [spec, description].filter(Boolean).join('｜') : '服务规格'

export const cardPictureOf = (...pictures: (string | null | undefined)[]) => firstGiven(...pictures) ?? defaultCardImage
