/*
 * Drives the personal pages through the test app as a user would, tapping labels and typing by
 * placeholder, then checks what the page shows. The vehicle test also reads the local store
 * directly, for fields that it doesn't look for on the page. One sign-in before the tests serves
 * them all, so a test that changes the user has to change back.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { dialogs, openApp, page, signIn, tap, type } from '../../../../test/app'
import { getMockCollectsByType } from './collect/collect/mockCollects'
import { listLocalVehicles } from './vehicle/localVehicles'

/**
 * Takes just the first text node of each card's heading, so elements nested after it don't count.
 * Without cards this is [], which the removal below waits for.
 */
const titles = () => page().queryAllByRole('article').map(card => card.querySelector('b, h2')!.firstChild!.textContent)

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('vehicles are noted, changed and removed, and the next user of the phone sees none of them', async () => {
  await openApp('/pagesSub/mime/vehicle')
  await tap('添加车辆')
  // A lone space must be refused like an empty plate number.
  await type('请输入车牌号码', ' ')
  await tap('确认提交')
  await dialogs().findByText('请输入车牌号码')
  await type('请输入车牌号码', '浙A12345')
  await tap('确认提交')
  await dialogs().findByText('请选择车辆类型')
  await tap('请选择')
  await tap('电动车')
  await tap('确认')
  await tap('确认提交')
  await waitFor(() => expect(titles()).toEqual(['浙A12345']))
  const [{ id, createTime, updateTime }] = listLocalVehicles()
  expect(updateTime).toBeUndefined()

  await tap('编辑')
  await waitFor(() => page().getByText('编辑车辆'))
  await type('请输入车位号', 'B2-117')
  await tap('确认提交')
  await waitFor(() => page().getByText('B2-117'))
  // Editing keeps id and createTime, and only now is there an updateTime, ending in Z.
  expect(listLocalVehicles()).toMatchObject([{ id, createTime, plateNumber: '浙A12345', vehicleType: '电动车', updateTime: expect.stringMatching(/Z$/) }])

  await signIn('13800000002')
  await openApp('/pagesSub/mime/vehicle')
  await waitFor(() => page().getByText('暂无数据'))
  await signIn()
  await openApp('/pagesSub/mime/vehicle')
  // Works only if the first user's vehicle outlasted the other user's visit.
  await tap('删除')
  fireEvent.click(await dialogs().findByRole('button', { name: '确定' }))
  await waitFor(() => expect(titles()).toEqual([]))
})

test('a device that is unbound stays away', async () => {
  await openApp('/pagesSub/mime/deviceManage')
  const before = await waitFor(() => page().getAllByText('解绑').length)
  fireEvent.click(page().getAllByText('解绑')[0])
  fireEvent.click(await dialogs().findByRole('button', { name: '确定' }))
  await dialogs().findByText('解绑成功')
  await openApp('/pagesSub/mime/deviceManage')
  // getAllByText throws when it finds nothing, so this needs at least two bound devices at the
  // start.
  await waitFor(() => expect(page().getAllByText('解绑')).toHaveLength(before - 1))
})

test('collections are found by their kind and by words in any case', async () => {
  await openApp('/pagesSub/mime/collect/collect')
  await waitFor(() => expect(titles()).toHaveLength(getMockCollectsByType(0).length))
  await type('请输入关键字搜索', ' 生活电器 ')
  await waitFor(() => expect(titles()).toEqual(['智能扫地机器人', '除湿机']))
  await tap('社群')
  await waitFor(() => expect(titles()).toHaveLength(3))
  await type('请输入关键字搜索', '没有这个')
  await waitFor(() => page().getByText('暂无收藏内容'))
})

test('three days are left to sign in on', async () => {
  await openApp('/pagesSub/mime/points/pointSignIn')
  // The reward grows with each of the three sign-ins, 5, 6, then 7 points; the fourth tap earns
  // none.
  for (const text of ['签到成功！获得5积分', '签到成功！获得6积分', '签到成功！获得7积分', '今日已签到']) {
    await tap('点击签到')
    await dialogs().findByText(text)
  }
})
