/*
 * Reads the text of a scanned code and accepts it only if it names a venue reservation of a known
 * kind.
 */
import { readJson } from '@/utils/readJson'
import { asRecord } from '@/utils/shapes'
import { findKind, type ReservationKind, type VenueReservation } from './api/venue'

export interface VenueVerifyCode {
  id: string
  reservationType: ReservationKind
}

export function parseVenueVerifyCode(text: string): VenueVerifyCode | undefined {
  const { biz, id, reservationType } = asRecord<Record<string, unknown>>(readJson(text.trim()))
  // A missing `id` becomes an empty text instead of "undefined", so the check below rejects it. A
  // numeric `id` becomes text.
  const [number, kind] = [String(id ?? '').trim(), findKind(String(reservationType))]
  if (String(biz).trim() !== 'venue_reservation_verify' || !number || !kind) return undefined
  return { id: number, reservationType: kind }
}

export interface VenueVerifyResult extends Pick<VenueVerifyCode, 'reservationType'> {
  success: boolean
  msg: string
  data: Partial<VenueReservation>
  verifyTime: string
}
