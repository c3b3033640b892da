/**
 * With `npm start`, the sandbox answers more neatly than a real server: it gives the guarantees below. The tests and the rough payments
 * switch them off, so that the app can't rely on them.
 */
import { randomOf } from './random.ts'

export const guarantees = [
  /** Each value always has the same form. Without this guarantee, 60 may come as "60", and an empty text as null. */
  'writing',
  /** Records have all their fields. Without this guarantee, they only have those that `calls.ts` promises. */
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

/** The guarantees that are switched off. The answers then vary with the seed. With the same seed, they are always the same. */
export interface AnswerVariation {
  seed: number | string
  missingGuarantees: Set<Guarantee>
}

export const noVariation: AnswerVariation = { seed: 0, missingGuarantees: new Set() }

/** Returns a number that looks random. The same seed and name always give the same one. */
export const stableNumber = ({ seed }: AnswerVariation, name: string) => Math.floor(randomOf(seed, name).between(0, 1e9))
