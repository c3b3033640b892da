import { envConfig } from '@/envConfig'
import { getImageUrl } from '@/utils/pictures'
import { firstGiven } from '@/utils/shapes'

/** The picture for prepaid cards without a picture of their own. */
export const defaultCardImage = getImageUrl('order/service-card.png')
/** The area in which prepaid cards can be used. */
export const cardArea = `${envConfig.SERVICE_CITY}部分区域`

/** Describes one option of a service, such as "2小时". */
export const specOf = ({ spec, description }: { spec?: string, description?: string }) =>
  spec ? [spec, description].filter(Boolean).join('｜') : '服务规格'

/** Returns the first picture that isn't empty, or the default one. */
export const cardPictureOf = (...pictures: (string | null | undefined)[]) => firstGiven(...pictures) ?? defaultCardImage
