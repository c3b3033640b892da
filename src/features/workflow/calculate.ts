import { asList } from '@/utils/shapes'
import type { FormRecord } from './api/wflowForm'
import { callScript } from './scripts'

export interface Formula {
  /** The formula, as a list of digits, signs and fields. */
  explain: (string | number | { symbol?: string })[]
  /** If true, the script computes the value. Otherwise the formula does. */
  isPlus: boolean
  /** A script with the function `execute`. In a table, "[?]" stands for the index of the row. */
  jsCode: string
  /** The number of decimals in the result. With 0, the decimals are cut off, not rounded. */
  precision: number
}

/** A number comes as single digits, so no space may follow a digit. */
const textOf = (explain: Formula['explain']) => asList<Formula['explain'][number]>(explain)
  .map(token => String(typeof token === 'object' ? token.symbol ?? '' : token))
  .map(text => /[\d.]$/.test(text) ? text : `${text} `).join('')

function rounded(answer: unknown, precision = 0) {
  if (typeof answer !== 'number') return precision > 0 ? NaN : parseInt(String(answer), 10)
  return precision > 0 ? Number(answer.toFixed(precision)) : Math.trunc(answer)
}

/** `index` is the number of the row in a table, from 1. */
export async function calculate({ explain = [], isPlus, jsCode = '', precision }: Partial<Formula>, record: FormRecord, index: number) {
  const body = isPlus
    ? `${jsCode.replaceAll('[?]', '[$_index]')}\n return execute(formData)`
    : `return ${textOf(explain)}`
  const { answer } = await callScript(['formData', '$_index'], body, [record, Math.max(index - 1, 0)])
  return rounded(answer, precision)
}
