/*
 * Puts a half-transparent picture in the page and checks that the wait ends only once it is
 * opaque.
 */
import { expect, test, vi } from 'vitest'
import { awaitPictures } from './firstPictures'
import { wait } from './timers'

test('`awaitPictures` waits until the pictures in view have faded in, not only until they have loaded', async () => {
  // Without a source a picture counts as complete, so only its opacity delays the wait.
  const picture = Object.assign(new Image(), { getBoundingClientRect: () => ({ x: 0, y: 0, width: 9, height: 9 }) })
  picture.style.opacity = '0.5'
  document.body.append(picture)
  const listener = vi.fn()
  void awaitPictures().then(listener)
  await wait(700)
  expect(listener).not.toBeCalled()
  picture.style.opacity = '1'
  await vi.waitFor(() => expect(listener).toBeCalled())
})
