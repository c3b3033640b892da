/*
 * Answers the app's map requests from the places of a world: a search around a position, the
 * address of a position, and the tiles of the map. All three use one list of places, which is read
 * when map is called. Positions arrive as 'longitude,latitude' text, are parsed by readPosition
 * for the calculations, and go out again in the same form.
 */
import type { ServerResponse } from 'node:http'
import { addressOf } from '../city.ts'
import type { Sandbox } from '../http.ts'
import { city, distance, findPlaces, placesOf, placesWithin, province, type Place } from '../places.ts'
import { drawTile } from './mapTiles.ts'

/**
 * Longitude comes first. The empty default lets a request without a location pass without an
 * exception from split.
 */
function readPosition(text = '') {
  const [longitude, latitude] = text.split(',').map(Number)
  return { longitude, latitude }
}

export function map({ world, site }: Sandbox) {
  const places = placesOf(world)
  const toResults = (list: Place[], location: string) => list.slice(0, 20).map(place => ({
    name: place.name,
    address: place.address,
    location: `${place.longitude},${place.latitude}`,
    distance: String(distance(place, readPosition(location))),
    pname: province,
    cityname: city,
    adname: place.areaName,
  }))

  function answer(response: ServerResponse, body: object) {
    response.setHeader('Content-Type', 'application/json; charset=utf-8')
    response.end(JSON.stringify({ status: '1', info: 'OK', ...body }))
  }

  site('/map/search/place/around', (_request, response, { searchParams }) => {
    const { keywords, location } = Object.fromEntries(searchParams)
    answer(response, { pois: toResults(findPlaces(places, keywords, readPosition(location)), location) })
  })

  site('/map/search/geocode/regeo', (_request, response, { searchParams }) => {
    const location = searchParams.get('location') ?? ''
    const address = addressOf(readPosition(location))
    // The township uses || so that an empty street name becomes a list too; ?? would let it
    // through.
    answer(response, {
      regeocode: {
        addressComponent: {
          // This provider sends an empty list for a missing value.
          province: address ? province : [],
          city: address ? city : [],
          district: address?.areaName ?? [],
          township: address?.streetName || [],
          streetNumber: { street: address?.road ?? [], number: address?.number ?? [] },
        },
        pois: toResults(placesWithin(places, 1000, readPosition(location)), location),
      },
    })
  })

  site('/map/tiles/', (_request, response, { pathname }) => {
    // The numbers count by their order in the path: /map/tiles/16/5/7 gives zoom 16, column 5 and
    // row 7.
    const [zoom, column, row] = pathname.match(/\d+/g)!.map(Number)
    response.setHeader('Content-Type', 'image/svg+xml')
    response.setHeader('Cache-Control', 'max-age=86400')
    response.end(drawTile(zoom, column, row, places))
  })
}
