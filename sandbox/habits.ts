/**
 * Good habits of the sandbox that no service promises. `npm start` has them all. The tests and the rough payments go without them,
 * so that the app can't rely on them.
 */
import { randomOf } from './random.ts'

export const habits = [
  /** Each value is always written in the same way. Without this, 60 may come as "60", and an empty text as null. */
  'writing',
  /** Records have more fields than `calls.ts` promises. */
  'fields',
  /** Rows come in a useful order. */
  'order',
  /** All answers have the same structure around their data. */
  'wrapping',
  /** A change shows in all answers at once. */
  'promptness',
  /** Refusals say why, and a call that comes twice is refused the second time. */
  'refusals',
  /** Pages of a list have as many rows as the app asks for, and a page past the end is empty. */
  'pages',
] as const
export type Habit = typeof habits[number]

/** The habits that a sandbox goes without. What it does instead depends on the seed, so that a run can be repeated. */
export interface Gone {
  seed: number | string
  habits: Set<Habit>
}

export const allHabits: Gone = { seed: 0, habits: new Set() }

/** A number that looks random. The same seed and name always give the same one. */
export const chooseNumber = ({ seed }: Gone, name: string) => Math.floor(randomOf(seed, name).from(0, 1e9))
