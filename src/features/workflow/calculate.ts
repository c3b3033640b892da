import { asList } from '@/utils/shapes'
import type { FormRecord } from './api/wflowForm'
import { callScript } from './scripts'

export interface Formula {
  /** The formula in pieces: digits, signs, and fields as records with a `symbol`. */
  explain: (string | number | { symbol?: string })[]
  /** The script computes the value, not the formula. */
  isPlus: boolean
  /** A script with the function `execute`. In it, [?] stands for the row of the table that the field is in. */
  jsCode: string
  /** The number of decimals. Without it the decimals are cut off. */
  precision: number
}

/** Each digit is a piece of its own, so no space may follow it. */
const textOf = (explain: Formula['explain']) => asList<Formula['explain'][number]>(explain)
  .map(token => String(typeof token === 'object' ? token.symbol ?? '' : token))
  .map(text => /[\d.]$/.test(text) ? text : `${text} `).join('')

function rounded(answer: unknown, precision = 0) {
  if (typeof answer !== 'number') return precision > 0 ? NaN : parseInt(String(answer), 10)
  return precision > 0 ? Number(answer.toFixed(precision)) : Math.trunc(answer)
}

/** Computes the value of a field for this form, or NaN. `index` is its row in a table, from 1. */
export async function calculate({ explain = [], isPlus, jsCode = '', precision }: Partial<Formula>, record: FormRecord, index: number) {
  const body = isPlus
    ? `${jsCode.replaceAll('[?]', '[$_index]')}\n return execute(formData)`
    : `return ${textOf(explain)}`
  const { answer } = await callScript(['formData', '$_index'], body, [record, Math.max(index - 1, 0)])
  return rounded(answer, precision)
}
