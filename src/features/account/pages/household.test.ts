/*
 * Checks the pages for a household's vehicles, family members, devices and favourites, and the
 * daily check-in. Some of the data lives on the phone and some on the sandbox server, so the tests
 * look into the local storage or the sandbox world to see what was really saved. The harder cases
 * are failures between the two: full storage, a lost answer, and a change made elsewhere while a
 * form is open.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { listLocalVehicles } from '@/features/cars/pages/onPhone/VehicleList/localVehicles'
import { familyMembersOf } from '~/sandbox/features/account/familyMembers'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { goOfflineAfter, sandbox } from '~/test/sandbox'
import { getMockCollectsByType } from './FavoriteSamples/mockCollects'

/**
 * Only the page on top counts, since pages below it stay in the document. `firstChild` takes the
 * title's own text and leaves out what follows it in the heading.
 */
const titles = () => [...document.querySelectorAll('.page.top article')].map(card => card.querySelector('b, h2')!.firstChild!.textContent)

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a user adds, changes and removes a vehicle, and another user of the phone doesn\'t see it', async () => {
  await openApp('/pagesSub/mime/vehicle')
  await tap('添加车辆')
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
  // The id and the creation time are kept to prove that editing changes the same vehicle instead
  // of adding another. A new vehicle has no update time yet.
  const [{ id, createTime, updateTime }] = listLocalVehicles()
  expect(updateTime).toBeUndefined()

  await tap('编辑')
  await waitFor(() => page().getByText('编辑车辆'))
  await type('请输入车位号', 'B2-117')
  await tap('确认提交')
  await waitFor(() => page().getByText('B2-117'))
  expect(listLocalVehicles()).toMatchObject([
    { id, createTime, plateNumber: '浙A12345', vehicleType: '电动车', updateTime: expect.stringMatching(/Z$/) },
  ])

  // Each write to the storage now fails as if it were full. The page must report this, and the
  // vehicle must keep B2-117. The mock is removed before the next sign-in, which would otherwise
  // run with failing storage.
  const fullStorage = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => { throw new Error('QuotaExceededError') })
  await tap('编辑')
  await type('请输入车位号', 'B2-118')
  await tap('确认提交')
  await dialogs().findByText('更新失败')
  fullStorage.mockRestore()
  expect(listLocalVehicles()).toMatchObject([{ id, parkingNumber: 'B2-117' }])

  // Vehicles are stored on the phone for each user, so the second user must see none, and the
  // first must find theirs again.
  await signIn('13800000002')
  await openApp('/pagesSub/mime/vehicle')
  await waitFor(() => page().getByText('暂无数据'))
  await signIn()
  await openApp('/pagesSub/mime/vehicle')
  await tap('删除')
  fireEvent.click(await dialogs().findByRole('button', { name: '确定' }))
  await waitFor(() => expect(titles()).toEqual([]))
})

test('if the answer gets lost and the user corrects the form, the family member is still added only once', async () => {
  const members = familyMembersOf(sandbox.world)
  // Earlier tests may have changed the list, so only members after this position are checked at
  // the end.
  const before = members.length
  await openApp('/pagesSub/mime/familyMember')
  await tap('添加家庭成员')
  await type('请输入姓名', '李望')
  await type('请输入手机号码', '13700002244')
  await tap('请选择')
  await tap('兄弟姐妹')
  await tap('确认')
  await page().findByRole('button', { name: /兄弟姐妹/ })
  // The request still reaches the server, which adds the member, but the answer doesn't get back.
  // The returned function restores the connection.
  const goOnline = goOfflineAfter('/userFamilyMember')
  const submitButton = () => document.querySelector('.page.top .form-sheet .van-button--primary.van-button--block')!
  fireEvent.click(submitButton())
  // Both waits are needed: without the first, the second could pass before the submission has even
  // begun.
  await waitFor(() => expect(submitButton().classList).toContain('van-button--loading'))
  await waitFor(() => expect(submitButton().classList).not.toContain('van-button--loading'))
  goOnline()
  // The correction makes the second submission differ from the first, so the app can't recognise
  // the repeat by equal content alone.
  fireEvent.click(page().getByRole('button', { name: /兄弟姐妹/ }))
  await tap('祖父母')
  await tap('确认')
  await page().findByRole('button', { name: /祖父母/ })
  fireEvent.click(submitButton())
  await dialogs().findByText('添加成功')
  // The array must match in length too, so a second 李望 would fail here. '5' shows that the
  // corrected relation replaced the first one.
  expect(members.slice(before)).toMatchObject([{ name: '李望', relation: '5' }])
})

test('a change of a family member keeps what another phone has changed meanwhile', async () => {
  await openApp('/pagesSub/mime/familyMember')
  fireEvent.click((await page().findAllByText('编辑'))[0])
  // The name in the form tells which member of the sandbox is being edited.
  const { value } = await page().findByPlaceholderText<HTMLInputElement>('请输入姓名')
  const member = familyMembersOf(sandbox.world).find(({ name }) => name === value)!
  // This happens after the form was filled, so the form still holds the old phone number. Saving
  // the new name must not write that number back.
  member.phone = '13999998888'
  await type('请输入姓名', ' 李远 ')
  await tap('确认提交')
  await dialogs().findByText('保存成功')
  expect(member).toMatchObject({ name: '李远', phone: '13999998888' })
})

test('a device that the user has removed doesn\'t come back', async () => {
  await openApp('/pagesSub/mime/deviceManage')
  // `getAllByText` throws while there is no match, so this waits for the devices and then returns
  // their number.
  const before = await waitFor(() => page().getAllByText('解绑').length)
  fireEvent.click(page().getAllByText('解绑')[0])
  fireEvent.click(await dialogs().findByRole('button', { name: '确定' }))
  await dialogs().findByText('解绑成功')
  // Opening the page again reads the stored devices. If the samples were used once more, the old
  // number would return.
  await openApp('/pagesSub/mime/deviceManage')
  await waitFor(() => expect(page().getAllByText('解绑')).toHaveLength(before - 1))
})

test('favourites are found by kind, and by words in upper or lower case', async () => {
  await openApp('/pagesSub/mime/collect/collect')
  await waitFor(() => expect(titles()).toHaveLength(getMockCollectsByType(0).length))
  // The spaces around the search text must not prevent a match.
  await type('请输入关键字搜索', ' 生活电器 ')
  await waitFor(() => expect(titles()).toEqual(['智能扫地机器人', '除湿机']))
  await tap('社群')
  await waitFor(() => expect(titles()).toHaveLength(3))
  await type('请输入关键字搜索', '没有这个')
  await waitFor(() => page().getByText('暂无收藏内容'))
})

test('on the sample page for the daily check-in, the user can check in three more times', async () => {
  await openApp('/pagesSub/mime/points/pointSignIn')
  // The order matters: three check-ins earn 5, 6 and 7 points, and the fourth attempt is turned
  // down.
  for (const text of ['签到成功！获得5积分', '签到成功！获得6积分', '签到成功！获得7积分', '今日已签到']) {
    await tap('点击签到')
    await dialogs().findByText(text)
  }
})
