import { perWorld } from '../../world.ts'

/** The favourites of all users, from the newest to the oldest. A favourite is a service or a prepaid card. */
export const favoritesOf = perWorld((): { userId: string, serviceId?: string, packageId?: string }[] => [
  ...['1012', '1001', '1010', '1042'].map(serviceId => ({ userId: '1', serviceId })), { userId: '1', packageId: '4' },
])
