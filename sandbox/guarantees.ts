/** Tests switch these rules off, because real servers may break them. */
import { randomOf } from './random.ts'

export const guarantees = [
  /** A real server may send 60 as "60", or an empty text as null. */
  'writing',
  /** Records have all their fields, not only those that `calls.ts` promises. */
  'fields',
  'order',
  'wrapping',
  /** After a change, all answers show it at once. */
  'promptness',
  /** Refusals give a reason. A change that is possible only once is refused if it is sent again. */
  'refusals',
  /** A page of a list has as many rows as the app has asked for. After the last page comes an empty one. */
  'pages',
] as const
export type Guarantee = typeof guarantees[number]

export interface AnswerVariation {
  seed: number | string
  missingGuarantees: Set<Guarantee>
}

export const noVariation: AnswerVariation = { seed: 0, missingGuarantees: new Set() }

export const stableNumber = ({ seed }: AnswerVariation, name: string) => Math.floor(randomOf(seed, name).between(0, 1e9))
