import { expect, test } from 'vitest'
import { activityState, activitySteps } from './activityState'

const now = new Date('2026/03/05 10:00:00').getTime()
const [past, present, coming] = ['2026-03-05 09:59:59', '2026-03-05 10:00:00', '2026-03-05 10:00:01']

const before = [past, coming, coming, coming]
const running = [past, past, past, coming]
const both = [past, coming, past, coming]

test.each([
  ['registration opens this very second', [present, coming, coming, coming], 0, undefined, []],
  ['registration is open', before, 0, '报名中 去报名', ['signUp']],
  ['registration is open, and all places are taken', before, 0, '已报满', ['signUp'], 30],
  ['signed up while it is open', before, 1, '报名中', ['signedUp']],
  ['registration goes on during the activity', both, 0, '活动中', ['signUp']],
  ['signed up, and both go on', both, 1, '活动中 去签到', ['signIn', 'signedUp']],
  ['signed in, and both go on', both, 2, '活动中', ['signedIn']],
  ['never signed up', running, 0, '活动中', []],
  ['registration is over', [past, past, coming, coming], 0, '报名结束', []],
  ['all is over', [past, past, past, past], 1, '活动结束', []],
  ['no times', ['', '', '', ''], 1, undefined, []],
])('an activity and what can be done about it: %s', (_case, times, signUpStatus, label, steps, registrationCount = 29) => {
  const [registrationStartTime, registrationEndTime, startTime, endTime] = times
  const activity = {
    registrationStartTime, registrationEndTime, startTime, endTime, signUpStatus: String(signUpStatus), registrationCount, personLimit: 30,
  }
  const state = activityState(activity, now)
  expect(state && [state.text, state.offer].filter(Boolean).join(' ')).toBe(label)
  expect(activitySteps(activity, now)).toEqual(steps)
})
