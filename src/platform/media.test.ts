import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { openApp } from '../../test/app'
import { compressImage, previewImages } from './media'

test('the preview begins with the picture that the user has opened', async () => {
  await openApp()
  void previewImages(['/1.jpg', '/2.jpg', '/3.jpg'], 1)
  await waitFor(() => expect(document.querySelector('.van-image-preview__index')?.textContent).toBe('2 / 3'))
})

test('an SVG is refused, since it could block the phones that show it', async () => {
  await expect(compressImage(new File(['<svg/>'], 'me.svg', { type: 'image/svg+xml' }))).rejects.toThrow('不支持SVG图片')
})
