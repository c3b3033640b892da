/*
 * Converts a renovation filing into the flat texts that the form edits, and back. The field names
 * come from `sections`; a dot, as in "contractor.licensePlate", means that the value lies in the
 * nested contractor.
 */
import type { RenovationEntries, RenovationFiling } from '@/features/renovation/api/renovation'
import { formatDateTime } from '@/utils/dateTime'
import { sections, type Entries } from './fields'

type Values = Record<string, unknown>

const names = sections.flatMap(({ fields }) => fields.flatMap(({ name, endName }) => endName ? [name, endName] : [name]))
const isDay = (name: string) => name.endsWith('Date')

export function entriesOf(filing?: RenovationFiling): Entries {
  const textOf = (name: string) => {
    const [field, contractorField] = name.split('.')
    const record = (contractorField ? filing?.contractor : filing) as Values | undefined
    const value = record?.[contractorField ?? field]
    // Only null and undefined become an empty text; a budget of 0 stays "0".
    const text = String(value ?? '')
    return text && isDay(name) ? formatDateTime(text) : text
  }
  return Object.fromEntries(names.map(name => [name, textOf(name)]))
}

/** A missing amount or day must be null. */
export function toRecord(entries: Entries) {
  const filing: Values = {}
  const contractor: Values = {}
  for (const [name, text] of Object.entries(entries)) {
    const [field, contractorField] = name.split('.')
    // `Number('')` would be 0, so an empty budget isn't converted here and becomes null below,
    // while "80000" becomes 80000.
    const value = name === 'decorationBudget' && text ? Number(text) : text
    const isMissing = !text && (isDay(name) || name === 'decorationBudget')
    const record = contractorField ? contractor : filing
    record[contractorField ?? field] = isMissing ? null : value
  }
  // Holds only what the entries name, so the id and the home have to come from elsewhere.
  return { ...filing, contractor } as unknown as RenovationEntries
}
