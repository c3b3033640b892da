import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { openApp } from '../../test/app'
import { previewImages } from './media'

test('pictures count from the one that was opened', async () => {
  await openApp()
  void previewImages(['/1.jpg', '/2.jpg', '/3.jpg'], 1)
  await waitFor(() => expect(document.querySelector('.van-image-preview__index')?.textContent).toBe('2 / 3'))
})
