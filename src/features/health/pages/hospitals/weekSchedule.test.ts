/*
 * Checks the date helpers and the table rows with fixed times, so the results don't depend on the
 * day of the run. The edges matter most: Sunday belongs to the week that began six days before, a
 * slot is over in its end minute, and the same time can be written in two ways.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { buildScheduleRows, isSlotPast, weekDayDate, weekDayOf } from './HospitalSchedule/weekSchedule'

test.each([
  ['on a Sunday', '2026-03-01 12:00', 7, '2/23', '3/1'],
  ['in the last minute of a Sunday', '2026-03-01 23:59', 7, '2/23', '3/1'],
  ['in the first minute of a Monday', '2026-03-02 00:00', 1, '3/2', '3/8'],
])('the schedule shows the dates from Monday to Sunday: %s', (_, time, day, monday, sunday) => {
  const now = dayjs(time)
  expect([weekDayOf(now), weekDayDate(1, now), weekDayDate(7, now)]).toEqual([day, monday, sunday])
})

test.each([
  ['a time on Tuesday is over', 2, '23:00', true],
  ['a time on Thursday isn\'t over', 4, '08:00', false],
  ['a time until 11:31 isn\'t over', 3, '11:31:00', false],
  ['a time until 11:30 is over', 3, '11:30', true],
  ['a time without an end isn\'t over', 3, undefined, false],
])('on a Wednesday at 11:30, %s', (_, weekDay, end, past) => {
  // 4 March 2026 is a Wednesday, so weekday 2 is past and 4 is still to come, whatever their
  // times; only weekday 3 compares the clock.
  expect(isSlotPast(weekDay, end, dayjs('2026-03-04 11:30'))).toBe(past)
})

test('the table shows doctors at their day and time, also two at once, and also if the server writes a time in another way', () => {
  const slots = [{ period: 'MORNING', startTime: '08:00', endTime: '11:30' }, { period: 'AFTERNOON', startTime: '13:30', endTime: '17:00' }]
  const duty = (doctorName: string, weekDay: number | string, startTime = '8:00:00', endTime = '11:30:00') =>
    ({ departmentId: '12', period: 'MORNING', startTime, endTime, weekDay, doctorId: doctorName, doctorName })
  const rows = buildScheduleRows(
    [{ id: '12', name: '儿科', timeSlots: slots }, { id: '13', timeSlots: null }],
    [duty('沈佳宁', 7), duty('许文博', '7'), duty('方圆', 7, '08:00', '12:00'), duty('顾明远', 1, '08:00', '11:30')],
  )
  // The first department's cell covers both its rows. The second has `null` for its slots and
  // gives no row at all.
  expect(rows.map(({ span }) => span)).toEqual([2, 0])
  const names = rows.map(({ days }) => days.map(({ doctors }) => doctors.map(({ doctorName }) => doctorName).join()))
  // The duty until 12:00 matches no slot, so that doctor is missing from the table. The weekdays 7
  // and "7" land in the same cell.
  expect(names).toEqual([['顾明远', '', '', '', '', '', '沈佳宁,许文博'], ['', '', '', '', '', '', '']])
})
