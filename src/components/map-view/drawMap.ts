/** This file loads only when a map shows. */
import { circle, divIcon, icon, layerGroup, map as createMap, marker, tileLayer, type LatLngTuple } from 'leaflet'
import 'leaflet/dist/leaflet.css'
import { envConfig } from '@/envConfig'
import type { Position } from '@/platform/position'
import { getAppFileUrl } from '@/utils/pictures'

export interface MapMarker extends Position {
  title?: string
  /** The address of a picture. The middle of its lower edge is at the marker's position. */
  icon?: string
  /** The size of the icon in px. */
  size?: number
  label?: { text: string, color?: string }
}

export interface MapCircle extends Position {
  /** The radius in metres. */
  radius: number
  color?: string
  fillColor?: string
  strokeWidth?: number
}

const toLatLng = ({ longitude, latitude }: Position): LatLngTuple => [latitude, longitude]

const pin = getAppFileUrl('pagesCommon/static/images/ic-location.svg')

function drawMarker({ title, icon: iconUrl = pin, size = 24, label, ...position }: MapMarker) {
  const drawn = marker(toLatLng(position), {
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
  return circle(toLatLng(position), { radius, color, fillColor, fillOpacity: 1, weight: strokeWidth, interactive: false })
}

interface MapListeners {
  /** The user begins to drag the map. */
  onGrab: () => void
  /** The user has moved the map. */
  onMove: (centre: Position) => void
}

export function drawMap(element: HTMLElement, centre: Position, zoom: number, { onGrab, onMove }: MapListeners) {
  const map = createMap(element, {
    center: toLatLng(centre),
    zoom,
    minZoom: 4,
    maxZoom: 18,
    zoomControl: false,
    attributionControl: false,
    touchZoom: 'center',
    scrollWheelZoom: 'center',
    doubleClickZoom: 'center',
  })
  tileLayer(envConfig.MAP_TILE_URL, { maxZoom: 18 }).addTo(map)
  const drawings = layerGroup().addTo(map)

  // The map also moves when the app changes its centre, but only moves by the user are reported.
  let isDragged = false
  map.on('dragstart', () => {
    isDragged = true
    onGrab()
  })
  map.on('moveend', () => {
    if (!isDragged) return
    isDragged = false
    const { lng, lat } = map.getCenter().wrap()
    onMove({ longitude: lng, latitude: lat })
  })
  const sizeObserver = new ResizeObserver(() => map.invalidateSize())
  sizeObserver.observe(element)

  return {
    move(centre: Position, zoom = map.getZoom()) {
      isDragged = false // After a quick drag, the map may still be gliding.
      map.setView(toLatLng(centre), zoom)
    },

    show(markers: MapMarker[], circles: MapCircle[], position?: Position) {
      drawings.clearLayers()
      circles.forEach(one => drawCircle(one).addTo(drawings))
      const phone = divIcon({ className: 'map-phone', iconSize: [20, 20] })
      if (position) marker(toLatLng(position), { icon: phone, interactive: false, keyboard: false }).addTo(drawings)
      markers.forEach(one => drawMarker(one).addTo(drawings))
    },

    remove() {
      sizeObserver.disconnect()
      map.remove()
    },
  }
}
