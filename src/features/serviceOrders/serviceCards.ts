import { envConfig } from '@/envConfig'
import { getImageUrl } from '@/utils/pictures'
import { firstGiven } from '@/utils/shapes'

/** Texts and pictures that all pages of service cards share. */
export const defaultCardImage = getImageUrl('order/service-card.png')
export const cardArea = `${envConfig.SERVICE_CITY}部分区域`

/** The option of a service that a card pays for. */
export const specOf = ({ spec, description }: { spec?: string, description?: string }) =>
  spec ? [spec, description].filter(Boolean).join('｜') : '服务规格'

/** The first picture that is given, else the default one. */
export const cardPictureOf = (...pictures: (string | null | undefined)[]) => firstGiven(...pictures) ?? defaultCardImage
