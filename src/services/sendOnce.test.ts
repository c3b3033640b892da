import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { sendOnce } from './sendOnce'

test('what was under way when the app was closed has arrived, and is not sent again', async () => {
  const ids = ['1']
  const send = (answer: Promise<void>, text?: string) => sendOnce('order', async () => [...ids], () => {
    ids.push(String(ids.length + 1))
    return answer
  }, text)
  void send(new Promise(() => {}))
  await waitFor(() => expect(ids).toHaveLength(2))
  expect(await send(Promise.resolve())).toBe('same')
  expect(ids).toHaveLength(2)
  expect(await send(Promise.resolve())).toBe(false)
  expect(ids).toHaveLength(3)

  void send(new Promise(() => {}))
  await waitFor(() => expect(ids).toHaveLength(4))
  expect(await send(Promise.resolve(), 'written since')).toBe('another')
})
