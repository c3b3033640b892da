import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { openApp } from '../../test/app'
import { compressImage, previewImages } from './media'

test('pictures count from the one that was opened', async () => {
  await openApp()
  void previewImages(['/1.jpg', '/2.jpg', '/3.jpg'], 1)
  await waitFor(() => expect(document.querySelector('.van-image-preview__index')?.textContent).toBe('2 / 3'))
})

test('a drawing, which may take for ever, is no photo', async () => {
  await expect(compressImage(new File(['<svg/>'], 'me.svg', { type: 'image/svg+xml' }))).rejects.toThrow('不支持SVG图片')
})
