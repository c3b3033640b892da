/*
 * Builds the list of known places and searches it by distance or by text. Each community of the
 * world becomes a home, and the table of block offsets sets its surroundings around it. Positions
 * go through the grid of `city.ts` to be moved, and the address is then looked up from the
 * resulting position. The searches take the finished list and return new arrays, so one list can
 * serve many queries.
 */
import { addressOf, fromGrid, toGrid, toPosition, toSpot, type Position } from './city.ts'
import type { World } from './world.ts'

export type PlaceKind = 'home' | 'school' | 'shop' | 'health' | 'traffic' | 'park' | 'work'

export interface Place extends Position {
  name: string
  kind: PlaceKind
  areaName: string
  address: string
}

export const province = '浙江省'
export const city = '杭州市'
export const fullAddress = ({ areaName, address }: Place) => province + city + areaName + address

/** `east` and `south` say how many blocks the place is away from the community. */
const around: Record<string, [name: string, kind: PlaceKind, east: number, south: number][]> = {
  江畔云庭: [
    ['潮声幼儿园', 'school', 2, 0], ['江畔菜市场', 'shop', -2, 1], ['云庭社区卫生服务中心', 'health', 1, 3],
    ['江畔云庭地铁站', 'traffic', -3, -2], ['家和超市(江畔店)', 'shop', 3, 2], ['云帆大厦', 'work', 5, -2],
    ['江畔小学', 'school', -5, 2], ['望江公园', 'park', -1, -5], ['小满咖啡', 'shop', 0, -2],
  ],
  金桂花园: [
    ['金桂幼儿园', 'school', -2, -1], ['桂语书店', 'shop', 2, 1], ['金桂农贸市场', 'shop', 1, -3], ['康宁药房', 'health', -1, 2],
    ['星河商业中心', 'shop', 4, 0], ['金桂中学', 'school', 0, 4],
  ],
  听澜雅苑: [
    ['听澜体育馆', 'work', -3, 0], ['老杨面馆', 'shop', 1, 1], ['澜湾购物中心', 'shop', 3, -1], ['听澜地铁站', 'traffic', -1, -3],
    ['滨江第三医院', 'health', 2, 4],
  ],
  翠湖新邨: [
    ['翠湖小学', 'school', -2, 1], ['湖滨图书馆', 'work', 2, 2], ['翠湖菜市场', 'shop', -1, -2], ['湖光影城', 'shop', 3, -2],
  ],
}

const smallBlockInMetres = 200

function place(name: string, kind: PlaceKind, position: Position): Place {
  // A position without a known address still gives a place, with empty texts instead of an
  // address.
  const { areaName = '', road = '', number = '' } = addressOf(position) ?? {}
  return { name, kind, ...position, areaName, address: road + number }
}

export const placesOf = ({ communities }: World): Place[] => communities.flatMap(({ communityName, longitude, latitude }) => {
  const home = { longitude, latitude }
  // Offsets are added on the grid, not to degrees. `潮声幼儿园` with 2, 0 lands at u + 400, v + 0;
  // negative numbers go west or north.
  const [u, v] = toGrid(toSpot(home))
  return [
    place(communityName, 'home', home),
    ...(around[communityName] ?? []).map(([name, kind, east, south]) =>
      place(name, kind, toPosition(fromGrid([u + east * smallBlockInMetres, v + south * smallBlockInMetres])))),
  ]
})

/** The distance is in metres. */
export function distance(a: Position, b: Position) {
  const [[ax, ay], [bx, by]] = [toSpot(a), toSpot(b)]
  return Math.round(Math.hypot(ax - bx, ay - by))
}

/**
 * The limit is exclusive: a place exactly `metres` away is left out.
 */
export const placesWithin = (places: Place[], metres: number, near: Position) =>
  places.filter(place => distance(place, near) < metres).toSorted((a, b) => distance(a, near) - distance(b, near))

export function findPlaces(places: Place[], text: string, near?: Position) {
  // Place addresses lack province and city, so `浙江省杭州市滨江区江畔小学` is cut to `江畔小学`. If nothing
  // remains, as for `滨江区`, the whole text is used. Empty text matches every place.
  const keyword = text.trim().replace(/^(浙江省)?(杭州市)?(..区)?/, '') || text.trim()
  // The second test finds `江畔小学` for a longer text such as `江畔小学门口`.
  const found = places.filter(({ name, areaName, address }) => `${areaName}${address}${name}`.includes(keyword) || keyword.includes(name))
  return near ? found.toSorted((a, b) => distance(a, near) - distance(b, near)) : found
}
