import { jumpTypes } from '@/api/homePage'
import type { MedicalHospital } from '@/features/health/api/medical'

/** A mini-program needs an id. */
export const hasBookingChannel = ({ menuType, menuRoute, originalId, appId }: Partial<MedicalHospital> = {}) =>
  Boolean(menuType && menuRoute && (menuType !== jumpTypes.miniProgram || originalId || appId))
