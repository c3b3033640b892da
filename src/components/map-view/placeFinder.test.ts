/*
 * Checks how the place finder falls back on the app's server when the map's search is blocked or
 * slow, by losing, delaying or rewriting answers in the test sandbox.
 */
import { beforeAll, expect, test } from 'vitest'
import { openApp, signIn } from '~/test/app'
import { delayAnswers, loseAnswers, rewriteAnswers } from '~/test/sandbox'
import { createPlaceFinder } from './placeFinder'

const home = { longitude: 120.2103, latitude: 30.2084 }

beforeAll(async () => {
  await openApp()
  await signIn()
})

test.each([
  ['浙江省杭州市滨江区听雨路78号江畔云庭', '浙江省杭州市滨江区', '听雨路78号江畔云庭'],
  ['听雨路78号江畔云庭', '滨江区', '听雨路78号江畔云庭'],
  [null, '滨江区', '地图选点'],
])('if the map\'s search is blocked, the server\'s address "%s" becomes a place with the area "%s"', async (sent, address, name) => {
  // With the map's answer lost, the empty keyword leads to `describePosition`, which splits the
  // server's address. For null, the area comes from the answer's other fields and the name is the
  // fixed text.
  loseAnswers('/geocode/regeo', 1)
  rewriteAnswers('/getAddressByLocation', place => ({ ...place, address: sent }))
  expect(await createPlaceFinder()('', home)).toEqual([{ ...home, address, name }])
})

test('the places of a slow search on the map come whole; once it has failed, the next search doesn\'t wait for it', async () => {
  // One finder serves the whole test, because it remembers between calls whether the map's search
  // failed.
  const findPlaces = createPlaceFinder()
  const places = await findPlaces('花园', home)
  const letThrough = delayAnswers('/place/around', 1)
  setTimeout(letThrough, 4500)
  expect(await findPlaces('花园', home)).toEqual(places)

  void loseAnswers('/place/around', 1)
  await findPlaces('花园', home)
  const letLateThrough = delayAnswers('/place/around')
  expect(await findPlaces('金桂花园', home)).toMatchObject([{ name: '金桂花园', address: expect.stringContaining('春澜路') }])
  rewriteAnswers('/searchAddress', () => ({ data: [] }))
  setTimeout(letLateThrough, 500)
  expect(await findPlaces('金桂花园', home)).toMatchObject([{ name: '金桂花园' }])
})
