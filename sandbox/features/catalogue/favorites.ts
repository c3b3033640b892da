import { perWorld } from '../../world.ts'

/** What people have marked, the latest one first; a service or a card package each. */
export const favoritesOf = perWorld((): { userId: string, serviceId?: string, packageId?: string }[] => [
  ...['1012', '1001', '1010', '1042'].map(serviceId => ({ userId: '1', serviceId })), { userId: '1', packageId: '4' },
])
