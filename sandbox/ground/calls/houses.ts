/*
 * Describes the calls that find communities, grouped by area or sorted around a location, and that
 * walk down the buildings of a community through `parentId`.
 */
import type { Calls } from '../../callSpec.ts'

/**
 * The text contains a line break and indentation, so the names are separated by whitespace of
 * varying length, not by single spaces.
 */
const community = `id communityId communityName areaCode longitude latitude addressLongitude addressLatitude isTemporaryParking
  emergencyPhone`

export const calls: Calls = {
  'GET /app/userHouseInfo/selectUserCommunityList': { answer: `areaCode areaName communityInfoList ${community}` },
  'GET /app/userHouseInfo/areaCommunityList': { answer: `areaCode areaName communityInfoList ${community}` },
  'GET /app/userHouseInfo/areaCommunityNeighborhoodList': { answer: 'areaCode areaName communityNeighborhoodList id communityName' },
  'GET /app/userHouseInfo/selectCommunityListsByLatLng': {
    query: { communityName: 'text', addressLongitude: 'number', addressLatitude: 'number' },
    answer: 'id communityName areaCode addressLongitude addressLatitude isTemporaryParking emergencyPhone distance',
    ordered: true,
  },
  'GET /app/userHouseInfo/queryCommunityBuildingList': { query: { communityId: 'id', parentId: 'id' }, answer: 'id name hasChildren' },
}
