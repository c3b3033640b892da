/*
 * Checks the one-line and the joined text of an address against the same parts.
 */
import { expect, test } from 'vitest'
import { formatServiceAddress } from '@/api/address'
import { fullAddressText } from './addressFields'

// A space separates digits that would otherwise meet, as in 1018 and 101. In the last row the
// address already ends with the door number 101, so it isn't repeated.
test.each([
  ['听雨路78号', '西兴街道', '8号', '听雨路78号 西兴街道 8号', '听雨路78号西兴街道8号'],
  ['听雨路8号', '', '8号', '听雨路8号 8号', '听雨路8号8号'],
  ['江畔公寓1018', '', '101', '江畔公寓1018 101', '江畔公寓1018 101'],
  ['江畔公寓1101', '', '101', '江畔公寓1101 101', '江畔公寓1101 101'],
  ['西兴街道江畔云庭3幢101室', '西兴街道', '3幢101室', '西兴街道江畔云庭3幢101室', '西兴街道江畔云庭3幢101室'],
  ['江畔云庭 3幢101', '西兴街道', '101', '江畔云庭 3幢101 西兴街道', '江畔云庭 3幢101西兴街道'],
])('the text of an address never loses its door number: %s, %s, %s', (address, streetName, doorNumber, line, text) =>
  expect([formatServiceAddress, fullAddressText].map(format => format({ address, streetName, doorNumber }))).toEqual([line, text]))
