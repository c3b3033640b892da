import { envConfig } from '@/envConfig'
import { getImageUrl } from '@/utils/pictures'
import { firstGiven } from '@/utils/shapes'

/** The picture of a service card that has none of its own. */
export const defaultCardImage = getImageUrl('order/service-card.png')
export const cardArea = `${envConfig.SERVICE_CITY}部分区域`

/** The text that describes the option of a service on a card. */
export const specOf = ({ spec, description }: { spec?: string, description?: string }) =>
  spec ? [spec, description].filter(Boolean).join('｜') : '服务规格'

/** Returns the first picture that isn't empty, or the default one. */
export const cardPictureOf = (...pictures: (string | null | undefined)[]) => firstGiven(...pictures) ?? defaultCardImage
