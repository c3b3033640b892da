import type { MedicalHospital } from '@/features/health/api/medical'

/** Whether the app can open the hospital's booking page. If the page is a mini-program, the app needs one of its ids. */
export const hasBookingChannel = ({ menuType, menuRoute, originalId, appId }: Partial<MedicalHospital> = {}) =>
  Boolean(menuType && menuRoute && (menuType !== '3' || originalId || appId))
