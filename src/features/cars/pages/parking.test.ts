/*
 * Tests the keyboard for plates as part of the parking page. Each test starts signed in with the
 * keyboard open. The helpers press keys, move between the eight boxes and read them back as one
 * string.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeEach, expect, test } from 'vitest'
import { nextTick } from 'vue'
import { openApp, page, signIn, tap } from '~/test/app'

/**
 * Each character is one key, and "<" stands for the delete key. The keyboard must render after
 * each press, as the next key may not be there before.
 */
async function press(keys: string) {
  for (const key of keys) {
    fireEvent.click(key === '<' ? page().getByLabelText('删除') : page().getByText(key, { selector: '.keys button' }))
    await nextTick()
  }
}
async function moveTo(box: number) {
  fireEvent.click(page().getByLabelText(new RegExp(`第${box}位`)))
  await nextTick()
}
const confirm = () => page().getByText('确定').closest('button')!
/**
 * An empty box reads as "_", so 京A12345 gives "京A12345_".
 */
const plate = () => page().getAllByLabelText(/第\d位/).map(box => box.textContent || '_').join('')

beforeEach(async () => {
  await openApp()
  await signIn()
  await openApp('/pagesSub/parking/parking')
  await tap('请选择车牌号')
})

test('the user types a plate on the keyboard for plates, and the page shows where the car is parked', async () => {
  await press('京A1234')
  expect(confirm().disabled).toBe(true)
  await press('5')
  fireEvent.click(confirm())
  await tap('京A12345')
  // Tapping the chosen plate opens the keyboard again, with empty boxes.
  expect(plate()).toBe('________')
  await tap('查询停车信息')
  await waitFor(() => page().getByText('地下停车场A区'))
  expect(page().queryByText('出场时间')).toBeNull()

  await press('沪B8888Z9')
  fireEvent.click(confirm())
  await waitFor(() => page().getByText('沪B8888Z9'))
  expect(page().queryByText('地下停车场A区')).toBeNull()
})

test('the user can replace any character of a plate, and the keyboard shows only the keys that fit there', async () => {
  await press('京A12345')
  await moveTo(4)
  // Deletes the character before the chosen box: from box 4 the "1" in box 3 goes, and the "9"
  // then fills that gap.
  await press('<')
  expect(plate()).toBe('京A_2345_')
  expect(confirm().disabled).toBe(true)
  await press('9')
  await moveTo(1)
  expect(page().queryByLabelText('删除')).toBeNull()
  await press('沪')
  await moveTo(8)
  await press('67') // The plate is full after the "6", so the "7" is ignored.
  expect(plate()).toBe('沪A923456')
  await tap('取消')
  await tap('请选择车牌号')
  expect(plate()).toBe('沪A923456')
})
