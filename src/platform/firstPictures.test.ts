import { expect, test, vi } from 'vitest'
import { awaitPictures } from './firstPictures'
import { wait } from './timers'

test('the rest waits until the pictures in view have faded in: that they have come isn\'t enough', async () => {
  const picture = Object.assign(new Image(), { getBoundingClientRect: () => ({ x: 0, y: 0, width: 9, height: 9 }) })
  picture.style.opacity = '0.5'
  document.body.append(picture)
  const begin = vi.fn()
  void awaitPictures().then(begin)
  await wait(700)
  expect(begin).not.toBeCalled()
  picture.style.opacity = '1'
  await vi.waitFor(() => expect(begin).toBeCalled())
})
