/*
 * Checks how picture paths get their prefix and how an address is sorted into image, video or
 * unknown, with image endings winning if both occur.
 */
import { expect, test } from 'vitest'
import { getImageUrl, getMediaType } from './pictures'

test('returns the address of an app picture, and whether a file is a picture or a video', () => {
  expect(getImageUrl('')).toBe('')
  expect(getImageUrl('home/scan.png')).toMatch(/[^/]\/cdn\/home\/scan\.png$/)
  expect(['A.PNG?x=1', 'a.mp4?poster=b.jpg', 'a.MOV', 'a.txt', undefined].map(getMediaType))
    .toEqual(['image', 'image', 'video', 'unknown', 'unknown'])
})
