import type { VenuePackage } from '@/features/venues/api/venue'
import { cardOf } from '@/features/venues/passes'
import dayjs from '@/platform/dayjs'

/** Returns how many days a card is valid. The card's name decides. If it says nothing, `days` is used. */
export const cardDays = ({ name, days }: VenuePackage = {}) => cardOf(name)?.days ?? Math.max(1, Number(days) || 1)

/** Returns the first and the last valid day of a card that is bought today. */
export const cardSpan = (today: string, card?: VenuePackage) =>
  ({ start: today, end: dayjs(today).add(cardDays(card) - 1, 'day').format('YYYY-MM-DD') })
