import type { VenuePackage } from '@/features/venues/api/venue'
import { cardOf } from '@/features/venues/passes'
import dayjs from '@/platform/dayjs'

/** How many days a card is valid: by its name, else by its `days`. */
export const cardDays = ({ name, days }: VenuePackage = {}) => cardOf(name)?.days ?? Math.max(1, Number(days) || 1)

/** The first and the last day of a card that is bought today. */
export const cardSpan = (today: string, card?: VenuePackage) =>
  ({ start: today, end: dayjs(today).add(cardDays(card) - 1, 'day').format('YYYY-MM-DD') })
