/*
 * Reads the scene of a venue's QR code and builds the route of the matching application page. A
 * scene is Base64 text that contains JSON, given directly or as the `scene` parameter of a link.
 * Both directions use `venuePages`, so a new kind of venue needs only an entry there.
 */
import dayjs from '@/platform/dayjs'
import { fromBase64 } from '@/utils/crypto/base64'
import { parseJson } from '@/utils/parseJson'
import { buildQueryString, decodeText, getQueryValue } from '@/utils/urlQuery'

interface VenueQrScene {
  v: number
  /** The kind of venue, a key of `venuePages`. */
  biz: string
  cid: string
  vid: string
  t: string
}

const venuePages = new Map([
  ['activity', '/pagesProperty/venueRent/activityVenue/activityVenueApply'],
  ['catering', '/pagesProperty/venueRent/cateringVenue/cateringVenueApply'],
  ['fitness', '/pagesProperty/venueRent/fitnessVenue/fitnessVenueApply'],
])

const toText = (value: unknown) => String(value ?? '').trim()

const decodeBase64UrlText = (text?: string) => new TextDecoder().decode(fromBase64(text ?? ''))

type VenueSceneResult =
  | { ok: true, code: 'OK', data: VenueQrScene }
  | { ok: false, code: 'EMPTY_SCENE' | 'INVALID_SCENE' | 'PARSE_ERROR', message: string }

const invalid = (code: 'EMPTY_SCENE' | 'INVALID_SCENE' | 'PARSE_ERROR'): VenueSceneResult =>
  ({ ok: false, code, message: '二维码无效' })

export function parseVenueScene({ scene, q }: { scene?: unknown, q?: unknown }): VenueSceneResult {
  const text = toText(scene) || getQueryValue(decodeText(toText(q)), 'scene')
  if (!text) return invalid('EMPTY_SCENE')
  let content: Record<string, unknown>
  try {
    // `Object` turns a JSON `null` into an empty object, so it ends as INVALID_SCENE below instead
    // of throwing when the fields are read.
    content = Object(parseJson(decodeBase64UrlText(text)))
  } catch {
    return invalid('PARSE_ERROR')
  }
  const data = {
    v: Number(content.v) || 1,
    biz: toText(content.biz).toLowerCase(),
    cid: toText(content.cid),
    vid: toText(content.vid),
    t: toText(content.t),
  }
  return venuePages.has(data.biz) && data.cid && data.vid ? { ok: true, code: 'OK', data } : invalid('INVALID_SCENE')
}

export function buildVenueSceneRoute({ biz, cid, vid, t }: Pick<VenueQrScene, 'biz' | 'cid' | 'vid'> & { t?: string }) {
  // The kind is normalized as in `parseVenueScene`, so ' Fitness ' finds 'fitness'. An unknown
  // kind gives an empty route, which the caller must handle.
  const page = venuePages.get(toText(biz).toLowerCase())
  const query = { type: t, communityId: cid, venueId: vid, date: dayjs().format('YYYY-MM-DD') }
  return page ? `${page}?${buildQueryString(Object.entries(query).map(([key, value]) => [key, toText(value)]))}` : ''
}
