/**
 * The sandbox has some good habits that a real service may not have. `npm start` uses all of them. The tests and the rough payments switch
 * them off, so that the app can't rely on them.
 */
import { randomOf } from './random.ts'

export const habits = [
  /** Each value always has the same form. Without this habit, 60 may come as "60", and an empty text as null. */
  'writing',
  /** Records have all their fields. Without this habit, they only have those that `calls.ts` promises. */
  'fields',
  /** Rows are in a useful order. */
  'order',
  /** All answers have the same structure. */
  'wrapping',
  /** After a change, all answers show it at once. */
  'promptness',
  /** Refusals give a reason. If the same call comes twice, the second one is refused. */
  'refusals',
  /** A page of a list has as many rows as the app has asked for. After the last page comes an empty one. */
  'pages',
] as const
export type Habit = typeof habits[number]

/**
 * The habits that are switched off. The sandbox then answers in other ways, which depend on the seed. With the same seed, a run can be
 * repeated.
 */
export interface Gone {
  seed: number | string
  habits: Set<Habit>
}

export const allHabits: Gone = { seed: 0, habits: new Set() }

/** Returns a number that looks random. The same seed and name always give the same one. */
export const chooseNumber = ({ seed }: Gone, name: string) => Math.floor(randomOf(seed, name).from(0, 1e9))
