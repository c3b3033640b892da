/*
 * Maps the page paths under `pagesProperty/venueRent` to the screens that show them, for renting,
 * the three kinds of venue, reservations and staff work. The keys are complete page paths, while
 * `screen` names the component without that prefix, so the two can differ: `apply-list` shows
 * `rent/RentOrders`. Nothing runs here, and the options beside a screen are plain data for the
 * code that reads the table.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * `satisfies` checks the entries against `FeatureRoutes` but keeps the inferred type, so the exact
 * paths remain known as the keys of `venues`. Titles aren't unique and can't identify a page:
 * `venueRent` and `venueRentApply` share one, and `apply-list` and `apply-detail` have an empty
 * one together with `customNavBar`.
 */
export const venues = {
  'pagesProperty/venueRent/venueRent': { screen: 'rent/VenuesToRent', title: '场地租借', customNavBar: true },
  'pagesProperty/venueRent/venueRentApply': { screen: 'rent/RentBooking', title: '场地租借', customNavBar: true },
  'pagesProperty/venueRent/apply': { screen: 'CommunityVenueBooking', title: '场地预约' },
  'pagesProperty/venueRent/activityVenue/activityVenueList': { screen: 'activity/ActivityVenues', title: '活动场地', customNavBar: true },
  'pagesProperty/venueRent/activityVenue/activityVenueApply': { screen: 'activity/ActivityBooking', title: '活动场地预约', customNavBar: true },
  'pagesProperty/venueRent/cateringVenue/cateringVenueList': { screen: 'catering/CateringVenues', title: '私享场地', customNavBar: true },
  'pagesProperty/venueRent/cateringVenue/cateringVenueApply': { screen: 'catering/CateringBooking', title: '私享场地预约', customNavBar: true },
  'pagesProperty/venueRent/fitnessVenue/fitnessVenueList': { screen: 'fitness/FitnessVenues', title: '健身房场地', customNavBar: true },
  'pagesProperty/venueRent/fitnessVenue/fitnessVenueApply': { screen: 'fitness/FitnessBooking', title: '健身房场地预约', customNavBar: true },
  'pagesProperty/venueRent/reservationResult': { screen: 'ReservationDetail', title: '预约结果' },
  'pagesProperty/venueRent/reservationCancel': { screen: 'ReservationCancel', title: '取消预约' },
  'pagesProperty/venueRent/reservationVerify': { screen: 'staff/ReservationCheck', title: '共享空间核验' },
  'pagesProperty/venueRent/reservationVerifyResult': { screen: 'staff/ReservationCheckResult', title: '核验结果' },
  'pagesProperty/venueRent/scanBridge': { screen: 'ScannedVenue', title: '跳转中' },
  'pagesProperty/venueRent/adminRent/index': { screen: 'staff/BookingForOthers', title: '代预约' },
  'pagesProperty/venueRent/adminRent/activityAdminApply': { screen: 'staff/ActivityForOthers', title: '活动场地代预约' },
  'pagesProperty/venueRent/adminRent/cateringAdminApply': { screen: 'staff/CateringForOthers', title: '私享厨房代预约' },
  'pagesProperty/venueRent/apply-list': { screen: 'rent/RentOrders', title: '', customNavBar: true, tabField: 'status' },
  'pagesProperty/venueRent/apply-detail': { screen: 'rent/RentOrder', title: '', customNavBar: true, onlyFrom: 'app' },
  'pagesProperty/venueRent/paymentWebview': { screen: 'rent/RentPaymentPage', title: '支付', onlyFrom: 'app' },
} satisfies FeatureRoutes
