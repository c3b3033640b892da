/*
 * Collects the quoted picture names in the raw source of the features and asks the sandbox for
 * each one over HTTP, so a name without a drawing shows up in the list of missing ones.
 */
import { expect, test } from 'vitest'
import { origin } from '../../test/sandbox'
import { photoOf } from '../ground/pictures'

const statusOf = async (path: string) => (await fetch(`${origin}/cdn/${path}`)).status

test('the sandbox has every picture that the code of a feature names, and none with an unknown name', async () => {
  const code = Object.values(import.meta.glob('/src/features/**/*.{ts,vue}', { query: '?raw', import: 'default', eager: true })).join()
  const names = new Set([...code.matchAll(/['"]([\w-]+\/[\w-]+\.(png|jpg))['"]/g)].map(([, name]) => name))
  const missing = await Promise.all([...names].map(async name => await statusOf(name) === 200 ? [] : name))
  // If the pattern above stopped matching, the list of missing pictures would be empty too and
  // prove nothing.
  expect(names.size).toBeGreaterThan(20)
  expect(missing.flat()).toEqual([])

  expect(() => photoOf('flying-carpet')).toThrow('flying-carpet')
  expect(await statusOf('photo/flying-carpet.jpg')).toBe(404)
})
