/** The rules that the sandbox's answers keep with `npm start`. Tests switch the rules off, because real servers may break them. */
import { randomOf } from './random.ts'

export const guarantees = [
  /** Each value always has the same form. A real server may send 60 as "60", or an empty text as null. */
  'writing',
  /** Records have all their fields, not only those that `calls.ts` promises. */
  'fields',
  /** Rows are in a useful order. */
  'order',
  /** All answers have the same structure. */
  'wrapping',
  /** After a change, all answers show it at once. */
  'promptness',
  /** Refusals give a reason. A change that is possible only once is refused if it is sent again. */
  'refusals',
  /** A page of a list has as many rows as the app has asked for. After the last page comes an empty one. */
  'pages',
] as const
export type Guarantee = typeof guarantees[number]

/** The missing guarantees, and the seed for the random differences that they allow in answers. */
export interface AnswerVariation {
  seed: number | string
  missingGuarantees: Set<Guarantee>
}

export const noVariation: AnswerVariation = { seed: 0, missingGuarantees: new Set() }

/** Returns a number that looks random. The same seed and name always give the same one. */
export const stableNumber = ({ seed }: AnswerVariation, name: string) => Math.floor(randomOf(seed, name).between(0, 1e9))
