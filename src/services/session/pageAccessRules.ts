/*
 * Supplies constant data for deciding who may open which page, and contains no logic. The first
 * export groups page paths into four lists, and the second leads from a staff page to an address
 * in the user's menu. The paths here start with a slash, whereas the `path` of an open page, such
 * as `pagesSub/healthdiet/healthdiet`, has none, so the two forms don't match as they stand.
 */
import type { NavigationConfig } from '@/api/pageAccess'

/**
 * No path stands in more than one of these lists. Similar paths can differ in their folder only:
 * `/pagesneighborhood/volunteer/list` is in the first list, `/pagesProperty/volunteer/list` in the
 * second.
 */
export const defaultNavigationConfig: NavigationConfig = {
  loginWhiteList: [
    '/pages/home/home',
    '/pagesSub/login/login',
    '/pagesSub/login/register',
    '/pagesneighborhood/cornerShop/list',
    '/pagesneighborhood/propertyBuySell/list',
    '/pagesneighborhood/propertyRent/list',
    '/pagesneighborhood/neighborhoodNews/list',
    '/pagesneighborhood/neighborhoodActivity/list',
    '/pagesneighborhood/volunteer/list',
    '/pagesSub/service/service-list/detail',
    '/pagesSub/agreement/children-privacy',
    '/pagesSub/agreement/privacy-policy',
    '/pagesSub/agreement/user-agreement',
  ],
  needBindHouse: [
    '/pagespropertyServices/RentalBorrow/rentalList',
    '/pagesProperty/notice',
    '/pagesProperty/questionnaire/questionnaire',
    '/pagesProperty/ballotVote/ballotVote',
    '/pagespropertyServices/convenience-consulting/convenience-consulting',
    '/pagesProperty/hotTopic',
    '/pagespropertyServices/public-welfare/public-welfare',
    '/pagesProperty/charging-pile/charging-pile',
    '/pagesProperty/vacant-rooms/vacant-rooms',
    '/pagesProperty/service-hotline/service-hotline',
    '/pagesProperty/snap/snapReport',
    '/pagesSub/pfp/index',
    '/pagesProperty/cummunity-activity/cummunity-activity',
    '/pagesneighborhood/interest-community/index',
    '/pagesProperty/volunteer/list',
    '/pagesProperty/person-skill/index',
    '/pagesneighborhood/neighborhoodHelp/list',
  ],
  currentCommunityNeedBind: [
    '/pagespropertyServices/repairRequest/repairRequest',
    '/pagespropertyServices/visitorInvitation/visitorInvitation',
    '/pagespropertyServices/feedBack/feedBackRequest',
    '/pagesProperty/renovation/renovation',
    '/pagesProperty/public-resources/public-resources',
    '/pagesProperty/propertyRate/scoring',
  ],
  chooseCommunityAccess: [
    '/pagesChildcare/pages/index',
  ],
  version: 0,
  enabledCount: 0,
}

/**
 * The two apply pages below lead to the entry of `adminRent/index`, so a user with that single
 * entry may open three pages.
 */
const venues = '/pagesProperty/venueRent'
/** Maps each staff page to the address of a menu entry. Only users who have this entry in their menu may open the page. */
export const staffEntries: Record<string, string> = {
  '/pagesOrder/chargeOrder/orderManage': '/pagesOrder/chargeOrder/orderManage',
  [`${venues}/reservationVerify`]: `${venues}/reservationVerify`,
  [`${venues}/adminRent/index`]: `${venues}/adminRent/index`,
  [`${venues}/adminRent/activityAdminApply`]: `${venues}/adminRent/index`,
  [`${venues}/adminRent/cateringAdminApply`]: `${venues}/adminRent/index`,
}
