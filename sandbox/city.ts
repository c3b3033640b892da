export interface Position {
  longitude: number
  latitude: number
}

/** A point on the map, in metres east and south of the city's middle. */
export type Spot = [x: number, y: number]
/** A point in the grid of bent streets, in metres. `u` grows from west to east, `v` from north to south. */
export type GridSpot = [u: number, v: number]

const middle: Position = { longitude: 120.2103, latitude: 30.2084 }
const radians = Math.PI / 180
/** In metres, at the city's latitude. */
export const worldWidth = 40075017 * Math.cos(middle.latitude * radians)

/** Converts a position into a point on a square map of the world, with values between 0 and 1. */
const inWorld = ({ longitude, latitude }: Position): Spot =>
  [(longitude + 180) / 360, (1 - Math.asinh(Math.tan(latitude * radians)) / Math.PI) / 2]
const [middleX, middleY] = inWorld(middle)

export const fromWorld = ([x, y]: Spot): Spot => [(x - middleX) * worldWidth, (y - middleY) * worldWidth]
export const toSpot = (position: Position) => fromWorld(inWorld(position))

export function toPosition([x, y]: Spot): Position {
  const worldY = y / worldWidth + middleY
  return {
    longitude: Number(((x / worldWidth + middleX) * 360 - 180).toFixed(6)),
    latitude: Number((Math.atan(Math.sinh(Math.PI * (1 - 2 * worldY))) / radians).toFixed(6)),
  }
}

const [sin, cos] = [Math.sin(-0.2), Math.cos(-0.2)]
const bend = ([u, v]: GridSpot): Spot => [130 * Math.sin(v / 1900), 150 * Math.sin(u / 2300)]

/** The distance from a street to the middle of its block, in metres. The city's middle is the middle of a block. */
const blockMiddle = 300

export function fromGrid([u, v]: GridSpot): Spot {
  const [bendX, bendY] = bend([u - blockMiddle, v - blockMiddle])
  const [a, b] = [u - blockMiddle, v - blockMiddle]
  return [a * cos - b * sin + bendX, a * sin + b * cos + bendY]
}

export function toGrid([x, y]: Spot): GridSpot {
  let spot: GridSpot = [0, 0]
  for (let round = 0; round < 4; round++) {
    const [bendX, bendY] = bend(spot)
    const [a, b] = [x - bendX, y - bendY]
    spot = [a * cos + b * sin, b * cos - a * sin]
  }
  return [spot[0] + blockMiddle, spot[1] + blockMiddle]
}

/** Returns a number between 0 and 1 that is always the same for the same values. */
export function stableRandom(...values: number[]) {
  let hash = 0
  for (const value of values) {
    hash = Math.imul(hash ^ value, 0x85ebca6b)
    hash = Math.imul(hash ^ (hash >>> 15) ^ 0x9e3779b9, 0xc2b2ae35)
    hash ^= hash >>> 13
  }
  return (hash >>> 0) / 2 ** 32
}

/** In metres. */
export const streetDistance = 600
/** Every third street is a main road (2), every ninth an expressway (3). */
export const rankOf = (index: number) => index % 9 === 0 ? 3 : index % 3 === 0 ? 2 : 1

/** The street names by direction and rank: `v` for streets along the river, `u` for streets that lead to the river. */
const names = {
  v: [['闻潮路', '听雨路', '春澜路', '月桥路', '晴川路', '白鹭路', '丹枫路', '江虹路'], ['望江大道', '云帆大道', '建业大道'], ['滨盛大道', '时代大道', '彩虹大道']],
  u: [['桂语路', '槐安路', '梧桐路', '书院路', '青枫路', '知行路', '明德路', '泰安路'], ['星河大道', '江汉大道', '火炬大道'], ['长虹大道', '中兴大道', '风和大道']],
}

export function streetName(direction: 'u' | 'v', index: number) {
  const rank = rankOf(index)
  const list = names[direction][rank - 1]
  return list[Math.abs(Math.round(index / 3 ** (rank - 1))) % list.length]
}

export const river = {
  width: 900,
  /** Returns `v` of the river's middle at this `u`. */
  at: (u: number) => -2600 + 420 * Math.sin(u / 3300),
}

export const lake = { middle: [-8100, -6300] as GridSpot, radius: 620 }

interface District { areaCode: string, areaName: string, subdistricts: string[] }

const districts: Record<'south' | 'north' | 'east', District> = {
  south: { areaCode: '330108', areaName: '滨江区', subdistricts: ['西兴街道', '长河街道', '浦沿街道'] },
  north: { areaCode: '330106', areaName: '西湖区', subdistricts: ['翠苑街道', '古荡街道', '北山街道', '灵隐街道'] },
  // This district has no subdistricts. On real servers, new districts don't have them either.
  east: { areaCode: '330109', areaName: '萧山区', subdistricts: [] },
}

/** The server uses the word "street" for a subdistrict (街道). */
export const subdistrictsOf = (areaCode: string) =>
  (Object.values(districts).find(district => district.areaCode === areaCode)?.subdistricts ?? [])
    .map((name, index) => ({ streetCode: `${areaCode}00${index + 1}`, streetName: name }))

export function addressOf(position: Position) {
  const spot = toSpot(position)
  if (Math.hypot(...spot) > 60000) return undefined
  const [u, v] = toGrid(spot)
  const { areaCode, areaName } = districts[v < river.at(u) ? 'north' : u > 5400 ? 'east' : 'south']
  const subdistricts = subdistrictsOf(areaCode)
  const subdistrict = subdistricts[Math.abs(Math.floor(u / 1800)) % subdistricts.length]
  const index = Math.round(v / streetDistance)
  const number = Math.abs(Math.round(u / 8)) * 2 + (v > index * streetDistance ? 1 : 2)
  return {
    areaCode,
    areaName,
    streetCode: subdistrict?.streetCode ?? '',
    streetName: subdistrict?.streetName ?? '',
    road: streetName('v', index),
    number: `${number}号`,
  }
}
