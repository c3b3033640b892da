/*
 * Turns a listing from the server into the texts of a form, and the form back into what is sent.
 * Both directions take their fields from the rows in `families.ts`.
 */
import { dictUtil } from '@/api/dictUtil'
import type { HousingListing, ListingDraft } from './api/housingListing'
import type { HomeFamily } from './families'

/**
 * This covers both kinds of the family, so one form object fits either. Marker rows have no
 * inputs.
 */
const inputsOf = ({ kinds }: HomeFamily) =>
  kinds.flatMap(({ rows }) => rows.flatMap(row => typeof row === 'string' ? [] : row.inputs))

export function toForm(family: HomeFamily, home: Partial<HousingListing>) {
  const { trait } = family
  const fields: (keyof ListingDraft)[] = [
    'propertyType', 'cityCode', 'cityName', 'communityId', 'communityName', trait.field, trait.text, 'mediaFile', 'contactPerson',
    'contactPhone', ...inputsOf(family).map(({ field }) => field),
  ]
  // A missing value becomes '' but 0 becomes "0". `cityName` comes last, so that the dictionary's
  // label replaces the stored name.
  return {
    ...Object.fromEntries(fields.map(field => [field, String(home[field] ?? '')])),
    cityName: dictUtil.findLabel('area_dict', home.cityCode) ?? home.cityName ?? '',
  } as ListingDraft
}

/** Each change sends these texts, because the server doesn't return them. */
export const textsOf = ({ trait: { field, text, dict } }: HomeFamily, form: ListingDraft) =>
  ({ cityName: form.cityName, [text]: dictUtil.findLabel(dict, form[field]) ?? form[text] })

export function toRecord(family: HomeFamily, form: ListingDraft): ListingDraft {
  const numbers = inputsOf(family).filter(({ isNumber }) => isNumber).map(({ field }) => field)
  // The check of the trimmed text comes first because `Number('')` is 0: a blank field must stay
  // blank and not become "0".
  const writeNumber = (typed: string) => typed.trim() && Number.isFinite(Number(typed)) ? String(Number(typed)) : ''
  return {
    ...form,
    ...Object.fromEntries(numbers.map(field => [field, writeNumber(form[field])])),
    ...textsOf(family, form),
  }
}
