import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { dialogs, openApp } from '../../test/app'
import { sendOnce } from './sendOnce'

const rows = [{ id: '1', text: '灯坏了' }]
/** Sends a text that arrives, whatever becomes of its answer. */
const send = (text: string, answer: Promise<unknown> = Promise.resolve()) =>
  sendOnce({ text }, (sent) => {
    rows.unshift({ id: String(rows.length + 1), ...sent })
    return answer
  }, { name: 'report', list: async () => [...rows], by: ['text'] })
const never = new Promise(() => {})

beforeAll(() => openApp())

test('what was under way when the app was closed has arrived, and is not sent again', async () => {
  void send('灯坏了', never)
  await waitFor(() => expect(rows).toHaveLength(2))
  expect(await send('灯坏了')).toBe(true)
  expect(rows).toHaveLength(2)
  // The same once more, weeks later, is another one.
  expect(await send('灯坏了')).toBe(true)
  expect(rows).toHaveLength(3)
})

test('another one is never taken for the lost one: the user says whether both are meant', async () => {
  for (const [answer, count] of [['不用了', 4], ['再提交一份', 6]] as const) {
    void send('门坏了', never)
    await waitFor(() => expect(rows[0].text).toBe('门坏了'))
    const sending = send('门坏了，关不上')
    fireEvent.click(await waitFor(() => dialogs().getByText(answer)))
    expect(await sending).toBe(answer === '再提交一份')
    expect(rows).toHaveLength(count)
    rows.unshift({ id: 'other', text: '别的' })
    rows.pop()
  }
})

test('where a list shows only the name of what was sent, another content counts as well', async () => {
  const listed: { id: string, name: string }[] = []
  const order = (amount: number, answer: Promise<unknown>) => sendOnce({ name: '报销', amount }, ({ name }) => {
    listed.unshift({ id: String(amount), name })
    return answer
  }, { name: 'order', list: async () => [...listed], by: ['name'] })
  void order(100, never)
  await waitFor(() => expect(listed).toHaveLength(1))
  const sending = order(200, Promise.resolve())
  fireEvent.click(await waitFor(() => dialogs().getByText('再提交一份')))
  expect(await sending).toBe(true)
  expect(listed).toHaveLength(2)
})
