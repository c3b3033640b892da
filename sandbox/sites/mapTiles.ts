/*
 * Draws one tile of a street map as SVG text. drawTile works out the scale and the part of the
 * street grid that the tile touches; its helpers then turn grid positions into pixels and append
 * shapes to the strings in layers, which are joined at the end in the order of painting.
 * Neighbouring tiles fit together because streets, blocks and street names are placed by absolute
 * grid positions, not from the tile's edge. The zoom decides which kinds of things appear.
 */
import {
  stableRandom, fromGrid, fromWorld, lake, rankOf, river, streetDistance, streetName, toGrid, toSpot, worldWidth, type GridSpot, type Spot,
} from '../city.ts'
import type { Place, PlaceKind } from '../places.ts'

const size = 256
/** The number of pixels by which a name from a neighbouring tile can reach into this one. */
const overlap = 110

const colors = {
  land: '#f5f4f0', park: '#d6ebcb', water: '#b6daf0', house: '#e9e6df', houseEdge: '#dedad1', name: '#7c8492', waterName: '#5d97bd',
}
const placeColors: Record<PlaceKind, string> = {
  home: '#ff9a3c', school: '#5b9bd5', shop: '#e08a5b', health: '#e2706f', traffic: '#4a7de0', park: '#58a55c', work: '#8c8fb5',
}
/** `width` is in metres, `least` is the smallest width in pixels. */
const roads: [width: number, least: number, color: string, edge: string][] = [
  [9, 1, '#fff', '#e6e3da'],
  [17, 1.5, '#fff', '#dfdbd0'],
  [27, 2, '#fff1cf', '#ecd9a9'],
  [36, 2.2, '#ffe0a3', '#eac57b'],
]
/** The smaller a street is, the closer the user has to zoom in to see it. */
const firstZoom = [15, 13, 11, 8]
/**
 * Indexed by rank, like roads and firstZoom. No value is below the one in firstZoom, because a
 * name can't come before its street.
 */
const nameZoom = [20, 15, 13, 12]

const linesBetween = (from: number, to: number, step: number) => {
  // Includes the lines just outside the range: from -700 to 1300 with a step of 600 gives -2 to 3.
  const first = Math.floor(from / step)
  return Array.from({ length: Math.ceil(to / step) - first + 1 }, (_, index) => first + index)
}
const escape = (text: string) => text.replace(/[<>&"]/g, letter => `&#${letter.charCodeAt(0)};`)

export function drawTile(zoom: number, column: number, row: number, places: Place[]) {
  // Pixels per metre: at a given zoom the world is 2 ** zoom tiles wide.
  const scale = size * 2 ** zoom / worldWidth
  const corner = fromWorld([column / 2 ** zoom, row / 2 ** zoom])
  const pixel = ([x, y]: Spot): Spot => [(x - corner[0]) * scale, (y - corner[1]) * scale]
  const at = (spot: GridSpot) => pixel(fromGrid(spot))
  const text = (spots: Spot[]) => spots.map(([x, y]) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' ')

  // The drawn part is larger than the tile, because names may reach into the tile.
  const corners = [[0, 0], [1, 0], [0, 1], [1, 1]].map(([x, y]) =>
    toGrid([corner[0] + (x * (size + 2 * overlap) - overlap) / scale, corner[1] + (y * (size + 2 * overlap) - overlap) / scale]))
  // The street grid needn't lie parallel to the tile, so the box around all four corners is taken.
  const [us, vs] = [0, 1].map(axis => corners.map(spot => spot[axis]))
  const [left, right, top, bottom] = [Math.min(...us), Math.max(...us), Math.min(...vs), Math.max(...vs)]

  /** Two points aren't enough for a street, because streets are bent. */
  function pointsAlong(from: GridSpot, to: GridSpot) {
    // About one step for 400 metres: 1000 metres give 3 steps and 4 points. The limit of 24 keeps
    // long streets from filling the tile with points. The two ends must differ, because 0 steps
    // would mean a division by zero.
    const steps = Math.min(24, Math.ceil(Math.hypot(to[0] - from[0], to[1] - from[1]) / 400))
    return Array.from({ length: steps + 1 }, (_, step) =>
      at([from[0] + (to[0] - from[0]) * step / steps, from[1] + (to[1] - from[1]) * step / steps]))
  }
  // Goes along one side and back along the opposite one, so that the points run round the outline
  // without crossing.
  const block = (u: number, v: number, width: number, height: number) =>
    [...pointsAlong([u, v], [u + width, v]), ...pointsAlong([u + width, v + height], [u, v + height])]

  const blockOf = (place: Place) => toGrid(toSpot(place)).map(along => Math.floor(along / streetDistance)).join()
  // The keys have the form 'i,j' that drawBlock looks up. If several places share a block, the
  // last one decides its kind.
  const kindsByBlock = new Map(places.map(place => [blockOf(place), place.kind]))

  const layers = { parks: '', houses: '', edges: ['', '', '', ''], streets: ['', '', '', ''], bridges: '', names: '' }

  function road(rank: number, points: Spot[], bridge = false) {
    const [width, least, color, edge] = roads[rank]
    const stroke = Math.max(least, width * scale)
    const drawn = (paint: string, more: number) =>
      `<polyline points="${text(points)}" stroke="${paint}" stroke-width="${(stroke + more).toFixed(1)}"/>`
    // The edge is 1.6 pixels wider than the street, so 0.8 shows on each side. Streets of 2 pixels
    // or less go without.
    const withEdge = stroke > 2 ? drawn(edge, 1.6) : ''
    if (bridge) layers.bridges += withEdge + drawn(color, 0)
    else {
      layers.edges[rank] += withEdge
      layers.streets[rank] += drawn(color, 0)
    }
  }

  function houses(u: number, v: number) {
    for (const [row, width] of [[30, 62], [78, 54], [126, 62]]) {
      for (const start of [26, 110]) {
        // The draw gets only the grid position, not the tile or zoom, so that both tiles agree on
        // a house that their border cuts.
        if (stableRandom(u, v, row, start) < 0.2) continue
        layers.houses += `<polygon points="${text(block(u + start, v + row, width, 17))}"/>`
      }
    }
  }

  function drawBlock(i: number, j: number) {
    const [u, v] = [i * streetDistance, j * streetDistance]
    const kind = kindsByBlock.get(`${i},${j}`)
    // A block with a known place is a park only if that place is one; the draw decides just for
    // the other blocks. A park returns early and gets no lanes or houses.
    if (kind ? kind === 'park' : stableRandom(i, j) < 0.13) {
      layers.parks += `<polygon points="${text(block(u + 45, v + 45, 510, 510))}"/>`
      return
    }
    if (zoom < firstZoom[0]) return
    const third = streetDistance / 3
    for (const part of [1, 2]) {
      if (stableRandom(i, j, part) < 0.75) road(0, pointsAlong([u + part * third, v], [u + part * third, v + streetDistance]))
      if (stableRandom(i, j, part, 7) < 0.75) road(0, pointsAlong([u, v + part * third], [u + streetDistance, v + part * third]))
    }
    if (zoom < 16) return
    for (const a of [0, 1, 2]) for (const b of [0, 1, 2]) houses(u + a * third, v + b * third)
  }

  function nameAlong(name: string, start: GridSpot, [du, dv]: GridSpot) {
    // Letters stand 13 pixels apart, converted to metres. They are centred on start, so three
    // letters lie at -1, 0 and 1 steps. Each has its own position, which lets the name follow a
    // bent street.
    const step = 13 / scale
    const letters = [...name].map((letter, index) => {
      const offset = (index - (name.length - 1) / 2) * step
      const [x, y] = at([start[0] + du * offset, start[1] + dv * offset])
      return `<tspan x="${x.toFixed(1)}" y="${(y + 4).toFixed(1)}">${letter}</tspan>`
    })
    layers.names += `<text font-size="11" fill="${colors.name}">${letters.join('')}</text>`
  }

  /** The distance between two names of the same street, in metres. */
  const nameDistance = streetDistance * 2 ** Math.max(0, 16 - zoom)
  function street(direction: 'u' | 'v', index: number) {
    const rank = rankOf(index)
    if (zoom < firstZoom[rank]) return
    const [from, to] = direction === 'v' ? [left, right] : [top, bottom]
    const spot = (along: number): GridSpot => direction === 'v' ? [along, index * streetDistance] : [index * streetDistance, along]
    road(rank, pointsAlong(spot(from), spot(to)))
    // A 'u' street runs along v and so meets the river. The water is painted over the street drawn
    // above, so the ranks above 1 get a second piece in the bridges layer, reaching 60 metres past
    // each bank.
    if (direction === 'u' && rank > 1) {
      const middle = river.at(index * streetDistance)
      road(rank, pointsAlong(spot(middle - river.width / 2 - 60), spot(middle + river.width / 2 + 60)), true)
    }
    if (zoom < nameZoom[rank]) return
    for (const step of linesBetween(from, to, nameDistance)) {
      // From zoom 16 on, this is the middle of a block. Further out it would be a crossing: at
      // zoom 14 names are 4 blocks apart, 0.5 × 4 is 2, and the added half block moves the name to
      // 2.5.
      const along = (step + 0.5) * nameDistance + (nameDistance > streetDistance ? streetDistance / 2 : 0)
      const [u, v] = spot(along)
      if (Math.abs(v - river.at(u)) < river.width / 2 + 120) continue
      nameAlong(streetName(direction, index), [u, v], direction === 'v' ? [1, 0] : [0, 1])
    }
  }

  function placeName({ name, kind, ...position }: Place) {
    const [x, y] = pixel(toSpot(position))
    if (x < -overlap || y < -overlap || x > size + overlap || y > size + overlap) return
    const color = placeColors[kind]
    layers.names += `<circle cx="${x.toFixed(1)}" cy="${y.toFixed(1)}" r="4" fill="${color}" stroke="#fff" stroke-width="1.5"/>
      <text x="${x.toFixed(1)}" y="${(y + 17).toFixed(1)}" font-size="${kind === 'home' ? 12 : 11}"
      fill="${color}" class="place">${escape(name)}</text>`
  }

  const riverPoint = (u: number, side: number) => at([u, river.at(u) + side])
  const riverSteps = Array.from({ length: 25 }, (_, step) => left + (right - left) * step / 24)
  const riverBand = (half: number) =>
    text([...riverSteps.map(u => riverPoint(u, -half)), ...riverSteps.toReversed().map(u => riverPoint(u, half))])
  const shore = (radius: number) => text(Array.from({ length: 40 }, (_, step) => {
    // 40 steps of π / 20 make one full turn. At angle 0 the reach is 1.09 radii, which the factor
    // 1.15 stretches to about 1.25.
    const angle = step / 20 * Math.PI
    const reach = radius * (1 + 0.16 * Math.sin(2 * angle) + 0.09 * Math.cos(3 * angle))
    return at([lake.middle[0] + reach * 1.15 * Math.cos(angle), lake.middle[1] + reach * 0.85 * Math.sin(angle)])
  }))

  const [streetsAcross, streetsDown] = [linesBetween(left, right, streetDistance), linesBetween(top, bottom, streetDistance)]
  // At zoom 13 and 14 drawBlock adds only parks; lanes follow at 15 and houses at 16.
  if (zoom >= 13) for (const i of streetsAcross) for (const j of streetsDown) drawBlock(i, j)
  if (zoom >= 8) {
    for (const index of streetsAcross) street('u', index)
    for (const index of streetsDown) street('v', index)
  }
  if (zoom >= 12) {
    for (const step of linesBetween(left, right, 3600)) {
      const u = (step + 0.5) * 3600
      const [x, y] = riverPoint(u, 0)
      layers.names += `<text x="${x.toFixed(1)}" y="${y.toFixed(1)}" font-size="13" fill="${colors.waterName}"
        letter-spacing="6" class="place">钱塘江</text>`
    }
  }
  for (const place of places) if (zoom >= (place.kind === 'home' ? 13 : 15)) placeName(place)

  // The order matters. Within a rank the edges come before the streets, so crossings stay open,
  // and a higher rank covers a lower one. The water then hides the streets that run through it,
  // which is why bridges come after it and names last. The wide stroke of the park group rounds
  // the corners of the parks.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${size} ${size}" width="${size}" height="${size}">
<style>text{font-family:'PingFang SC','Noto Sans CJK SC',sans-serif;paint-order:stroke;stroke:#fff;
      stroke-width:2.5px;stroke-linejoin:round;text-anchor:middle}</style>
<rect width="${size}" height="${size}" fill="${colors.land}"/>
<g fill="${colors.park}" stroke="${colors.park}" stroke-width="${(30 * scale).toFixed(1)}" stroke-linejoin="round">${layers.parks}
      <polygon points="${riverBand(river.width / 2 + 90)}"/></g>
<g fill="${colors.house}" stroke="${colors.houseEdge}" stroke-width=".6">${layers.houses}</g>
<g fill="none">${layers.edges.map((edge, rank) => edge + layers.streets[rank]).join('')}</g>
<polygon points="${shore(lake.radius + 130)}" fill="${colors.park}"/>
<g fill="${colors.water}"><polygon points="${shore(lake.radius)}"/><polygon points="${riverBand(river.width / 2)}"/></g>
<g fill="none">${layers.bridges}</g>
${layers.names}</svg>`
}
