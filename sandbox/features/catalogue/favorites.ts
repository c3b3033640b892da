/*
 * Seeds user 1's favourites; each row holds either a serviceId or a packageId.
 */
import { perWorld } from '../../world.ts'

export const favoritesOf = perWorld((): { userId: string, serviceId?: string, packageId?: string }[] => [
  ...['1012', '1001', '1010', '1042'].map(serviceId => ({ userId: '1', serviceId })), { userId: '1', packageId: '4' },
])
