import type { MedicalHospital } from '@/features/health/api/medical'

/** A mini-program (type "3") needs an id. */
export const hasBookingChannel = ({ menuType, menuRoute, originalId, appId }: Partial<MedicalHospital> = {}) =>
  Boolean(menuType && menuRoute && (menuType !== '3' || originalId || appId))
