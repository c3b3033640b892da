import type { VenuePackage } from '@/features/venues/api/venue'
import { cardOf } from '@/features/venues/passes'
import dayjs from '@/platform/dayjs'

/** A name such as "月卡" gives the number of days. For other names, `days` is used. */
export const cardDays = ({ name, days }: VenuePackage = {}) => cardOf(name)?.days ?? Math.max(1, Number(days) || 1)

export const cardSpan = (today: string, card?: VenuePackage) =>
  ({ start: today, end: dayjs(today).add(cardDays(card) - 1, 'day').format('YYYY-MM-DD') })
