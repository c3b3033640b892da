/** Draws a map with the map library. This file loads only when a map shows. */
import { circle, divIcon, icon, layerGroup, map as createMap, marker, tileLayer, type LatLngTuple } from 'leaflet'
import 'leaflet/dist/leaflet.css'
import { envConfig } from '@/envConfig'
import type { Position } from '@/platform/position'
import { ownFile } from '@/utils/pictures'

export interface MapMarker extends Position {
  title?: string
  /** The address of the marker's picture. The middle of its lower edge is at the position. */
  icon?: string
  /** The size of the icon in px. */
  size?: number
  label?: { text: string, color?: string }
}

export interface MapCircle extends Position {
  /** The radius in metres. */
  radius: number
  color?: string
  /** The colour may include an opacity (#rrggbbaa). */
  fillColor?: string
  strokeWidth?: number
}

const at = ({ longitude, latitude }: Position): LatLngTuple => [latitude, longitude]

const pin = ownFile('pagesCommon/static/images/ic-location.svg')

function drawMarker({ title, icon: iconUrl = pin, size = 24, label, ...position }: MapMarker) {
  const drawn = marker(at(position), {
    icon: icon({ iconUrl, iconSize: [size, size], iconAnchor: [size / 2, size] }),
    title,
    alt: title ?? '',
    keyboard: false,
  })
  if (!label) return drawn
  const text = document.createElement('span')
  text.textContent = label.text
  text.style.color = label.color ?? ''
  return drawn.bindTooltip(text, { permanent: true, direction: 'bottom', offset: [0, 2] })
}

function drawCircle({ radius, color = '#3c9cff', fillColor = `${color}26`, strokeWidth = 1, ...position }: MapCircle) {
  return circle(at(position), { radius, color, fillColor, fillOpacity: 1, weight: strokeWidth, interactive: false })
}

export function drawMap(element: HTMLElement, centre: Position, zoom: number, onMove: (centre: Position) => void) {
  const map = createMap(element, {
    center: at(centre),
    zoom,
    minZoom: 4,
    maxZoom: 18,
    zoomControl: false,
    attributionControl: false,
    // When the user zooms with two fingers, the centre of the map stays the same.
    touchZoom: 'center',
    scrollWheelZoom: 'center',
    doubleClickZoom: 'center',
  })
  tileLayer(envConfig.MAP_TILE_URL, { maxZoom: 18 }).addTo(map)
  const things = layerGroup().addTo(map)

  let byHand = false
  map.on('dragstart', () => (byHand = true))
  map.on('moveend', () => {
    if (!byHand) return
    byHand = false
    const { lng, lat } = map.getCenter().wrap()
    onMove({ longitude: lng, latitude: lat })
  })
  const sizes = new ResizeObserver(() => map.invalidateSize())
  sizes.observe(element)

  return {
    move: (centre: Position, zoom = map.getZoom()) => void map.setView(at(centre), zoom),

    show(markers: MapMarker[], circles: MapCircle[], position?: Position) {
      things.clearLayers()
      circles.forEach(one => drawCircle(one).addTo(things))
      const phone = divIcon({ className: 'map-phone', iconSize: [20, 20] })
      if (position) marker(at(position), { icon: phone, interactive: false, keyboard: false }).addTo(things)
      markers.forEach(one => drawMarker(one).addTo(things))
    },

    remove() {
      sizes.disconnect()
      map.remove()
    },
  }
}
