import type { RenovationEntries, RenovationFiling } from '@/features/renovation/api/renovation'
import { formatDateTime } from '@/utils/dateTime'
import { sections, type Entries } from './fields'

type Values = Record<string, unknown>

const names = sections.flatMap(({ fields }) => fields.flatMap(({ name, endName }) => endName ? [name, endName] : [name]))
const isDay = (name: string) => name.endsWith('Date')

/** Turns a filing into the form's values. All values are texts. For a new filing they are empty. */
export function entriesOf(filing?: RenovationFiling): Entries {
  const textOf = (name: string) => {
    const [own, ofContractor] = name.split('.')
    const value = ofContractor ? (filing?.contractor as Values | undefined)?.[ofContractor] : (filing as Values | undefined)?.[own]
    const text = String(value ?? '')
    return text && isDay(name) ? formatDateTime(text) : text
  }
  return Object.fromEntries(names.map(name => [name, textOf(name)]))
}

/** Turns the form's values into a record for the server. A missing amount or day must be null. */
export function toRecord(entries: Entries) {
  const filing: Values = {}
  const contractor: Values = {}
  for (const [name, text] of Object.entries(entries)) {
    const [own, ofContractor] = name.split('.')
    const value = name === 'decorationBudget' && text ? Number(text) : text
    const isMissing = !text && (isDay(name) || name === 'decorationBudget')
    Object.assign(ofContractor ? contractor : filing, { [ofContractor ?? own]: isMissing ? null : value })
  }
  return { ...filing, contractor } as unknown as RenovationEntries
}
