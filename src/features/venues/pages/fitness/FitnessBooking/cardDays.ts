import type { VenuePackage } from '@/features/venues/api/venue'
import dayjs from '@/platform/dayjs'

/** In this order: a name may hold two of them. */
const lengths: [name: string, days: number][] = [['次卡', 1], ['月卡', 30], ['季卡', 90], ['年卡', 365]]

/** How many days a card counts: its name tells, else its own number. */
export function cardDays({ name, days }: VenuePackage = {}) {
  const known = lengths.find(([word]) => name?.includes(word))
  return known ? known[1] : Math.max(1, Number(days) || 1)
}

/** The first and the last day of a card that is bought today. */
export const cardSpan = (today: string, card?: VenuePackage) =>
  ({ start: today, end: dayjs(today).add(cardDays(card) - 1, 'day').format('YYYY-MM-DD') })
