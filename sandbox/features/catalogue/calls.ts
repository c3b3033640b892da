/*
 * Describes the requests for the home page, service catalogue, reviews, favourites and
 * appointments as data, keyed by method and path. Each entry names the fields sent and the fields
 * expected back.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * These fields are common to the list, detail and favourites answers, so a name added here reaches
 * all three.
 */
const service = 'id title menuId menuName coverImageUrl icon'

/**
 * The detail answer includes description, feeDescription and serviceSources, while the list answer
 * doesn't; the catalogue handler blanks the same three fields in its list rows. Both requests that
 * remove a favourite are GETs, one by serviceId and the other by packageId. A new appointment
 * sends no cover image or status, because the handler fills in both. Its prepayment is declared as
 * 'any', unlike its other fields, which are 'id' or 'text'.
 */
export const calls: Calls = {
  'GET /app/homePageConfig/queryConfig': {
    query: { communityId: 'id' },
    answer: `bizAppHomePageThemeVo fontColor themeImageUrl moduleMenuList commonModuleList bannerList canteenList
      secondModuleList moduleName moduleCode jumpType routeAddress moduleIconUrl enabled appId originalId`,
  },
  'GET /app/service/queryServiceMenuList': {
    query: { communityId: 'id' },
    answer: 'id parentId menuName menuRoute menuType iconUrl enabled badgeType appId originalId',
  },
  'GET /app/service/queryServiceInfoList': {
    query: { ...pageFields, menuId: 'id', communityId: 'id' },
    answer: `total ${service} overview prepayment`,
  },
  'GET /app/service/queryServiceInfoById/:id': {
    answer: `${service} serviceSources fileUrl type charges chargesKey chargesValue prepayment monthSales serviceAreaScopeText
      feeDescription description descriptionInfo favorite enterpriseId customerServiceLink unionPayDiscountEnabled stockControlEnabled`,
  },
  'GET /app/service/queryServiceInfoListByFavorite': { query: pageFields, answer: `${service} overview price enabled` },
  'GET /app/service/queryPackageListByFavorite': {
    query: { ...pageFields, type: 'text' },
    answer: 'id packageName coverImage price overview icon enabled',
  },
  'GET /app/biz/benefit/userOrder/serviceCommentList': {
    query: { ...pageFields, menuId: 'id', type: 'text' },
    answer: 'total nickName commentTime ratingStars serviceMenuName commentTags commentContent',
  },
  'GET /app/biz/benefit/userOrder/serviceCommentStarCount': { query: { menuId: 'id' }, answer: 'all good bad' },
  'POST /app/userFavorite': { body: { serviceId: 'id', packageId: 'id', type: 'text' } },
  'GET /app/userFavorite/deleteUserFavorite': { query: { serviceId: 'id' } },
  'GET /app/userFavorite/deleteUserPackageFavorite': { query: { packageId: 'id' } },
  'POST /app/userOrder/addUserAppointmentOrder': {
    body: {
      menuId: 'id', serviceMenuName: 'text', serviceId: 'id', serviceName: 'text', contactPerson: 'text', contactPhone: 'text',
      address: 'text', appointmentTime: 'text', prepayment: 'any',
    },
  },
  'GET /app/userOrder/queryUserAppointmentOrderList': {
    query: { ...pageFields, appointmentStatus: 'text' },
    answer: `id serviceMenuName serviceName serviceDetail coverImageUrl prepayment appointmentStatus paymentStatus contactPerson
      contactPhone address appointmentTime`,
  },
}
