/*
 * Checks which label and which steps an activity offers at a given moment. Each row holds the four
 * times, the sign-up status, the expected label and the expected steps, and passes them to
 * `activityState` and `activitySteps` together with a fixed `now`, so the real clock plays no
 * part.
 */
import { expect, test } from 'vitest'
import { activityState, activitySteps } from './activityState'

const now = new Date('2026/03/05 10:00:00').getTime()
/**
 * One second on either side of `now`, and `now` itself. The comparisons are strict, so
 * registration that starts at `present` isn't open yet.
 */
const [past, present, coming] = ['2026-03-05 09:59:59', '2026-03-05 10:00:00', '2026-03-05 10:00:01']

/**
 * The order is start and end of registration, then start and end of the activity.
 */
const onlyRegistration = [past, coming, coming, coming]
const onlyActivity = [past, past, past, coming]
const registrationAndActivity = [past, coming, past, coming]

test.each([
  ['registration opens this very second', [present, coming, coming, coming], 0, undefined, []],
  ['registration is open', onlyRegistration, 0, '报名中 去报名', ['signUp']],
  ['registration is open, and all places are taken', onlyRegistration, 0, '名额已满', ['full'], 30],
  ['the user has signed up, and registration is open', onlyRegistration, 1, '报名中', ['signedUp']],
  ['registration goes on during the activity', registrationAndActivity, 0, '活动中', ['signUp']],
  ['the user has signed up, and registration and activity both go on', registrationAndActivity, 1, '活动中 去签到', ['signIn', 'signedUp']],
  ['the user has checked in, and registration and activity both go on', registrationAndActivity, 2, '活动中', ['signedIn']],
  ['the user hasn\'t signed up, and only the activity goes on', onlyActivity, 0, '活动中', []],
  ['registration is over', [past, past, coming, coming], 0, '报名结束', []],
  ['the activity is over', [past, past, past, past], 1, '活动结束', []],
  ['the activity has no times', ['', '', '', ''], 1, undefined, []],
])('an activity shows its state and the possible steps: %s', (_case, times, signUpStatus, label, steps, registrationCount = 29) => {
  const [registrationStartTime, registrationEndTime, startTime, endTime] = times
  // The limit is 30. The default count of 29 leaves one place, while the row that passes 30 is
  // full.
  const activity = {
    registrationStartTime, registrationEndTime, startTime, endTime, signUpStatus: String(signUpStatus), registrationCount, personLimit: 30,
  }
  const state = activityState(activity, now)
  // Without an offer, the label is the text alone; without a state, it is undefined.
  expect(state && [state.text, state.offer].filter(Boolean).join(' ')).toBe(label)
  expect(activitySteps(activity, now)).toEqual(steps)
})
