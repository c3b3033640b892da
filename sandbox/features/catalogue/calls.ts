import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

export const calls: Calls = {
  'GET /app/homePageConfig/queryConfig': { query: { communityId: 'id' } },
  'GET /app/service/queryServiceMenuList': { query: { communityId: 'id' } },
  'GET /app/service/queryServiceInfoList': { query: { ...page, menuId: 'id', communityId: 'id' } },
  'GET /app/service/queryServiceInfoById/:id': {},
  'GET /app/service/queryServiceInfoListByFavorite': { query: page },
  'GET /app/service/queryPackageListByFavorite': { query: { ...page, type: 'text' } },
  'GET /app/biz/benefit/userOrder/serviceCommentList': { query: { ...page, menuId: 'id', type: 'text' } },
  'GET /app/biz/benefit/userOrder/serviceCommentStarCount': { query: { menuId: 'id' } },
  'POST /app/userFavorite': { body: { serviceId: 'id', packageId: 'id', type: 'text' } },
  'GET /app/userFavorite/deleteUserFavorite': { query: { serviceId: 'id' } },
  'GET /app/userFavorite/deleteUserPackageFavorite': { query: { packageId: 'id' } },
  'POST /app/userOrder/addUserAppointmentOrder': {
    body: {
      menuId: 'id', serviceMenuName: 'text', serviceId: 'id', serviceName: 'text', contactPerson: 'text', contactPhone: 'text',
      address: 'text', appointmentTime: 'text', prepayment: 'any',
    },
  },
  'GET /app/userOrder/queryUserAppointmentOrderList': { query: { ...page, appointmentStatus: 'text' } },
}
