import type { Calls } from '../../listen.ts'

export const calls: Calls = {
  'GET /app/userHouseInfo/selectUserCommunityList': {},
  'GET /app/userHouseInfo/areaCommunityList': {},
  'GET /app/userHouseInfo/areaCommunityNeighborhoodList': {},
  'GET /app/userHouseInfo/selectCommunityListsByLatLng': {
    query: { communityName: 'text', addressLongitude: 'number', addressLatitude: 'number' },
  },
  'GET /app/userHouseInfo/queryCommunityBuildingList': { query: { communityId: 'id', parentId: 'id' } },
}
