import { asList } from '@/utils/shapes'
import type { FormRecord } from './api/wflowForm'
import { callScript } from './scripts'

export interface Formula {
  /** The formula in pieces: digits, signs, and what stands for a field. */
  explain: (string | number | { symbol?: string })[]
  /** The script computes it, not the formula. */
  isPlus: boolean
  /** Defines `execute`; [?] is the row of the table that the field stands in. */
  jsCode: string
  /** Decimals. Without them what follows the point is cut off. */
  precision: number
}

/** Digits were typed one by one: they stay together. */
const textOf = (explain: Formula['explain']) => asList<Formula['explain'][number]>(explain)
  .map(token => String(typeof token === 'object' ? token.symbol ?? '' : token))
  .map(text => /[\d.]$/.test(text) ? text : `${text} `).join('')

function rounded(answer: unknown, precision = 0) {
  if (typeof answer !== 'number') return precision > 0 ? NaN : parseInt(String(answer), 10)
  return precision > 0 ? Number(answer.toFixed(precision)) : Math.trunc(answer)
}

/** What a field comes to for this form; no number when it can't be told. `index`: its row in a table, from 1. */
export async function calculate({ explain = [], isPlus, jsCode = '', precision }: Partial<Formula>, record: FormRecord, index: number) {
  const body = isPlus
    ? `${jsCode.replaceAll('[?]', '[$_index]')}\n return execute(formData)`
    : `return ${textOf(explain)}`
  const { answer } = await callScript(['formData', '$_index'], body, [record, Math.max(index - 1, 0)])
  return rounded(answer, precision)
}
