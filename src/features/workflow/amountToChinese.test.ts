/*
 * Checks the Chinese words for amounts, with zeros inside and at the end, decimals after the
 * fourth cut off, negative amounts, unreadable text and the upper limit.
 */
import { expect, test } from 'vitest'
import { amountToChinese } from './amountToChinese'

test.each<[unknown, string]>([
  ['', ''], [0, '零元整'], [undefined, '零元整'], ['abc', '零元整'], [0.0000001, '零元整'], [10, '壹拾元整'], [0.5, '伍角'], [1.05, '壹元伍分'],
  ['1005.2', '壹仟零伍元贰角'], [10001, '壹万零壹元整'], [100000000, '壹亿元整'], [1000010000, '壹拾亿零壹万元整'], [1.23456, '壹元贰角叁分肆厘伍毫'],
  [999999999999999, '玖佰玖拾玖兆玖仟玖佰玖拾玖亿玖仟玖佰玖拾玖万玖仟玖佰玖拾玖元整'], [1e15, ''], [-5, '负伍元整'], [-5.5, '负伍元伍角'],
])('the amount %j is written as "%s"', (amount, words) => {
  expect(amountToChinese(amount)).toBe(words)
})
