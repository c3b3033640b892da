/*
 * Mounts the picker under a small parent app and compares the selected rows and the emitted events
 * with what each case expects. `open` returns the handles a test needs: props it can change, a log
 * of events, and functions that read or click the wheels in the DOM. The parent writes each
 * emitted value back into its props, as `v-model` would.
 */
import { fireEvent, within } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { createApp, h, nextTick, reactive } from 'vue'
import TimeWheelPicker from './TimeWheelPicker.vue'

function open(props: Record<string, unknown>) {
  const events: string[] = []
  // Reactive, so that a test can change a prop of a mounted picker and see it render again.
  const currentProps = reactive<Record<string, unknown>>({ modelValue: '', ...props })
  const root = document.createElement('div')
  createApp(() => h(TimeWheelPicker, {
    ...currentProps,
    'onUpdate:modelValue': (time: string) => {
      currentProps.modelValue = time
      events.push(`value ${time}`)
    },
    'onChange': (time: string) => void events.push(`change ${time}`),
  })).mount(root)
  const columns = () => [...root.querySelectorAll<HTMLElement>('.van-picker-column')]
  return {
    currentProps,
    events,
    rows: (column: number) => [...columns()[column].querySelectorAll('li')].map(row => row.textContent),
    // A column without a selected row adds an empty text, so wheels with nothing to choose can
    // read ":".
    shown: () => columns().map(column => column.querySelector('.van-picker-column__item--selected')?.textContent).join(':'),
    async turn(column: number, row: string) {
      // Emptied first, so that `events` holds only what this turn caused.
      events.length = 0
      fireEvent.click(within(columns()[column]).getByText(row))
      await nextTick()
      await nextTick()
    },
  }
}

test('the wheels replace an impossible time by the nearest possible one, and the page gets events only then', () => {
  // With a step of 15, 10:08 is 7 minutes from 10:15 but 8 from 10:00. With a step of 20, 10:30 is
  // as near to 10:20 as to 10:40, and the earlier time wins.
  const cases: [props: Record<string, unknown>, shown: string, events: string[]][] = [
    [{ min: '13:05' }, '13:05', ['value 13:05', 'change 13:05']],
    [{ modelValue: '10:08', min: '09:00', max: '18:00', step: 15 }, '10:15', ['value 10:15', 'change 10:15']],
    [{ modelValue: '10:30', step: 20 }, '10:20', ['value 10:20', 'change 10:20']],
    [{ modelValue: '23:40', max: '24:00' }, '23:00', ['value 23:00', 'change 23:00']],
    [{ modelValue: '10:15', step: 0 }, '10:15', []],
    [{ modelValue: '10:15', min: '22:10', max: '21:00' }, '', []],
  ]
  for (const [props, shown, events] of cases) {
    const wheel = open(props)
    expect([wheel.shown().replace(/^:.*/, ''), wheel.events]).toEqual([shown, events])
  }
})

test('each time the user turns the wheels beyond the opening hours, they turn back to the first or last possible time', async () => {
  const wheel = open({ modelValue: '09:30', min: '09:30', max: '18:00' })
  expect([wheel.rows(0).at(0), wheel.rows(0).at(-1)]).toEqual(['09', '18'])
  // After the first try the value is 09:30 again, as before, so the second try shows that the
  // wheels turn back even when the parent's value ends up unchanged.
  for (let tries = 0; tries < 2; tries++) {
    await wheel.turn(1, '10')
    expect([wheel.shown(), wheel.events]).toEqual(['09:30', ['value 09:30', 'change 09:30']])
  }
  await wheel.turn(0, '18')
  expect(wheel.shown()).toBe('18:00')
  wheel.currentProps.max = '20:30'
  // The row "20" must be rendered before `turn` looks for it, because `getByText` throws if it
  // finds none.
  await nextTick()
  await wheel.turn(0, '20')
  expect(wheel.shown()).toBe('20:00')
})
