import type { Habit } from './habits.ts'

/** The answer of a call, by its name in `calls.ts`, without what nobody has promised of it. Any number chooses among the ways that are left. */
export function asPromised(_call: string, body: object, _gone: Set<Habit>, _number: number) {
  return body
}
