import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { buildScheduleRows, isSlotPast, weekDayDate, weekDayOf } from './HospitalSchedule/weekSchedule'

test.each([
  ['a Sunday ends its week', '2026-03-01 12:00', 7, '2/23', '3/1'],
  ['its last minute', '2026-03-01 23:59', 7, '2/23', '3/1'],
  ['a minute later the next one begins', '2026-03-02 00:00', 1, '3/2', '3/8'],
])('%s', (_, time, day, monday, sunday) => {
  const now = dayjs(time)
  expect([weekDayOf(now), weekDayDate(1, now), weekDayDate(7, now)]).toEqual([day, monday, sunday])
})

test.each([
  ['an earlier day', 2, '23:00', true], ['a later day', 4, '08:00', false], ['until its end', 3, '11:31:00', false],
  ['from its last minute on', 3, '11:30', true], ['without an end', 3, undefined, false],
])('past on a Wednesday at half past eleven: %s', (_, weekDay, end, past) => {
  expect(isSlotPast(weekDay, end, dayjs('2026-03-04 11:30'))).toBe(past)
})

test('doctors stand in the hours of their department, also two of them and however the times are written', () => {
  const slots = [{ period: 'MORNING', startTime: '08:00', endTime: '11:30' }, { period: 'AFTERNOON', startTime: '13:30', endTime: '17:00' }]
  const duty = (doctorName: string, weekDay: number | string, startTime = '8:00:00', endTime = '11:30:00') =>
    ({ departmentId: '12', period: 'MORNING', startTime, endTime, weekDay, doctorId: doctorName, doctorName })
  const rows = buildScheduleRows(
    [{ id: '12', name: '儿科', timeSlots: slots }, { id: '13', timeSlots: null }],
    [duty('沈佳宁', 7), duty('许文博', '7'), duty('方圆', 7, '08:00', '12:00'), duty('顾明远', 1, '08:00', '11:30')],
  )
  expect(rows.map(({ span }) => span)).toEqual([2, 0])
  const names = rows.map(({ days }) => days.map(({ doctors }) => doctors.map(({ doctorName }) => doctorName).join()))
  expect(names).toEqual([['顾明远', '', '', '', '', '', '沈佳宁,许文博'], ['', '', '', '', '', '', '']])
})
