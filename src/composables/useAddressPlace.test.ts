/*
 * Checks when a typed address still belongs to the chosen place: additions, blanks and missing
 * areas are fine, another area or street isn't.
 */
import { expect, test } from 'vitest'
import { isStillAt } from './useAddressPlace'

const place = '浙江省杭州市滨江区听雨路78号江畔云庭'

// In 江畔小区3幢, 小区 doesn't count as a district, so the whole text is the street and 3幢 alone doesn't
// fit.
test.each([
  [place, `${place}南门`, true], [place, '浙江省 杭州市 滨江区 听雨路78号　江畔云庭', true],
  [place, '杭州市滨江区听雨路78号江畔云庭', true], [place, '浙江省杭州市听雨路78号江畔云庭', true], [place, '听雨路78号江畔云庭', true],
  [place, '浙江省宁波市滨江区听雨路78号江畔云庭', false], [place, '浙江省杭州市西湖区听雨路78号江畔云庭', false],
  [place, '浙江省杭州市滨江区听雨路80号', false], [place, '', false],
  ['杭州市滨江区', '杭州市滨江区江畔云庭', true], ['杭州市滨江区', '宁波市', false], ['', '听雨路78号', false], ['江畔小区3幢', '3幢', false],
  ['内蒙古自治区锡林郭勒盟锡林浩特市团结路1号', '锡林浩特市团结路1号', true], ['上海市浦东新区城市之光小区', '浦东新区城市之光小区', true],
])('the place at "%s" belongs to the address "%s": %s', (placeAddress, typed, belongs) => {
  expect(isStillAt(placeAddress, typed)).toBe(belongs)
})
