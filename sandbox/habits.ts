/**
 * Comforts that no service promises. Whoever tries the app has them all; the tests and the rough payments go without, and another
 * service shows in their place. What the app relies on must hold in each.
 */
import { randomOf } from './random.ts'

export const habits = [
  /** Numbers, texts, times and nothing are each written in one way. */
  'writing',
  /** Records say more than anybody reads there. */
  'fields',
  /** Rows come in an order that makes sense. */
  'order',
  /** All answers are wrapped alike. */
  'wrapping',
  /** What was done shows everywhere at once. */
  'promptness',
  /** Refusals are worded as they should be, and what was done already isn't done again. */
  'refusals',
  /** A page past the end is empty, and as long as one asks for. */
  'pages',
] as const
export type Habit = typeof habits[number]

/** Those that a sandbox has given up. What it does instead comes from the seed, so that a run repeats. */
export interface Gone {
  seed: number | string
  habits: Set<Habit>
}

export const kind: Gone = { seed: 0, habits: new Set() }

/** Any number, the same for the same seed and names. */
export const choose = ({ seed }: Gone, name: string) => Math.floor(randomOf(seed, name).from(0, 1e9))
