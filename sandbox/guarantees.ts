/** The rules that the sandbox's answers follow. Tests switch some of them off, because real servers may break them. */
import { randomOf } from './random.ts'

export const guarantees = [
  /** Values have their usual form. Without this rule, 60 may come as "60", or an empty text as null. */
  'writing',
  /** Records have all their fields, not only those that `calls.ts` promises. */
  'fields',
  'order',
  'wrapping',
  /** The first answer after a change already contains the change. */
  'promptness',
  /** Refusals give a reason. If a change can't be made twice, the second attempt is refused. */
  'refusals',
  /** A page of a list has as many rows as the app has asked for. When there are no more rows, the page is empty. */
  'pages',
] as const
export type Guarantee = typeof guarantees[number]

export interface AnswerVariation {
  seed: number | string
  missingGuarantees: Set<Guarantee>
}

export const noVariation: AnswerVariation = { seed: 0, missingGuarantees: new Set() }

export const stableNumber = ({ seed }: AnswerVariation, name: string) => Math.floor(randomOf(seed, name).between(0, 1e9))
