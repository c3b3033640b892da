import type { VenuePackage } from '@/features/venues/api/venue'
import { cardOf } from '@/features/venues/passes'
import dayjs from '@/platform/dayjs'

/** A name such as "月卡" decides, and `days` is used for all other names. */
export const cardDays = ({ name, days }: VenuePackage = {}) => cardOf(name)?.days ?? Math.max(1, Number(days) || 1)

export const cardSpan = (today: string, card?: VenuePackage) =>
  ({ start: today, end: dayjs(today).add(cardDays(card) - 1, 'day').format('YYYY-MM-DD') })
