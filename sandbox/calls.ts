/** What each call may hold, feature by feature; a call that isn't here hasn't been looked up yet. */
import { calls as neighbourhood } from './features/neighbourhood/calls.ts'
import type { Calls } from './listen.ts'

export const calls: Calls = {
  ...neighbourhood,
}
