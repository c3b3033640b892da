import type { MedicalHospital } from '@/features/health/api/medical'

/** Whether the hospital says where it takes bookings; a mini-program isn't found without one of its ids. */
export const hasBookingChannel = ({ menuType, menuRoute, originalId, appId }: Partial<MedicalHospital> = {}) =>
  Boolean(menuType && menuRoute && (menuType !== '3' || originalId || appId))
