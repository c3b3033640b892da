/*
 * Tests how addresses are added, edited, located and chosen, by driving the app's pages against
 * the sandbox server. One sign-in serves the whole file, and `beforeEach` returns to an unrelated
 * page and sets a known phone position. Results are mostly checked in the stored list or in the
 * captured request, not just on the screen. `beforeEach` doesn't reset `phoneMap`, so a test that
 * replaces it must put it back itself.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import type { UserAddress } from '@/api/address'
import { appEvents } from '@/platform/appEvents'
import { phoneMap } from '@/platform/map'
import { back, push } from '@/platform/pages'
import { position, type Position } from '@/platform/position'
import { wait } from '@/platform/timers'
import { Refusal } from '~/sandbox/http'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { delayAnswers, loseAnswers, rewriteAnswers, sandbox } from '~/test/sandbox'

const list = '/pagesSub/address/address'

/**
 * Without `found`, the phone reports that positioning is off and `locate` rejects too, so code
 * that skips the first question still gets no position.
 */
function setPhonePosition(found?: { longitude: number, latitude: number }) {
  position.replace({
    isOn: async () => Boolean(found),
    openSettings: async () => {},
    locate: async () => found ?? Promise.reject(new Error('off')),
  })
}

const noPosition = { addressLongitude: '', addressLatitude: '' }
const noPlace = { ...noPosition, areaCode: '', areaName: '', streetCode: '', streetName: '' }
/**
 * The JSON round trip drops keys whose value is undefined, which would otherwise overwrite the
 * defaults from `noPlace`. A field that the server leaves out thus compares equal to an empty one.
 */
async function loadStored(): Promise<UserAddress[]> {
  const { listUserAddressManage } = await import('@/api/address')
  return (await listUserAddressManage()).map(address => ({ ...noPlace, ...JSON.parse(JSON.stringify(address)) }))
}

/**
 * The `!` relies on at least one stored address having a street; without one, the tests that use
 * this fail when they read its `id`.
 */
const findWithStreet = async () => (await loadStored()).find(({ streetName }) => streetName)!

async function fill(person: string, phone: string, door: string) {
  await type('请输入收货人姓名', person)
  await type('请输入收货人手机号', phone)
  await type(/请输入楼栋/, door)
}

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(async () => {
  await openApp('/pagesSub/healthdiet/healthdiet')
  setPhonePosition({ longitude: 120.2103, latitude: 30.2084 })
})

test('an address chosen on the map is added, made the default and deleted', async () => {
  await openApp(list)
  await tap('新增地址')
  await fill('李想', '12912345678', '7幢501室')
  // The page first proposes the phone's own position, 0 m away. Waiting for that gives meaning to
  // the later check that the distance is gone once another place is chosen.
  await waitFor(() => page().getByText(/距您0m/))

  fireEvent.click(page().getByLabelText('在地图上选择'))
  const map = within(await waitFor(() => dialogs().getByLabelText('选择位置')))
  fireEvent.input(map.getByPlaceholderText('搜索地点'), { target: { value: '金桂' } })
  await tap('金桂花园', () => map)
  await tap('确定', () => map)
  await waitFor(() => page().getByDisplayValue('西兴街道'))
  expect(page().queryByText(/距您/)).toBeNull()

  // The form refuses 12912345678 and accepts 13912345678. The addresses are counted between the
  // two attempts, so the count is the one just before the accepted one.
  await tap('确定')
  await waitFor(() => page().getByText('请输入正确的手机号'))
  await type('请输入收货人手机号', '13912345678')
  const before = (await loadStored()).length
  // One answer to the add request gets lost. The list must still grow by exactly one, so both a
  // missing address and one stored twice by a repeated request would fail.
  loseAnswers('/userAddressManage/add', 1)
  await tap('确定')
  const row = () => page().getByText('浙江省杭州市滨江区春澜路356号金桂花园 7幢501室').closest<HTMLElement>('.van-swipe-cell')!
  const added = await waitFor(() => within(row()))
  expect(await loadStored()).toHaveLength(before + 1)
  expect(await loadStored()).toContainEqual(expect.objectContaining({ addressLongitude: 120.2241, areaCode: '330108', addressTitle: '1' }))

  fireEvent.click(added.getByText('设为默认'))
  await waitFor(() => expect(added.getByRole('radio').getAttribute('aria-checked')).toBe('true'))
  // The radio button only shows the new default. The stored list must also contain a single
  // default, so an earlier one must have lost its mark.
  await waitFor(async () => expect((await loadStored()).filter(({ isDefault }) => isDefault === '1')).toHaveLength(1))

  fireEvent.click(added.getByText('删除'))
  await tap('确定', dialogs)
  await waitFor(() => expect(page().queryByText('李想')).toBeNull())
})

test('a pasted text fills in the form, and an address marked "不设为默认" doesn\'t become the default', async () => {
  await openApp('/pagesSub/address/address-add')
  await tap('点击识别')
  await waitFor(() => dialogs().getByText('请输入识别内容'))
  // The last words contain "设为默认" themselves, so a search for just those would wrongly make this
  // the default. "女士" must also be split from the name, which is stored as "张敏".
  await type(/粘贴文本/, '张敏女士 13911112222 杭州市西湖区翠湖新邨 5幢2单元601室 不设为默认')
  await tap('点击识别')
  await tap('翠湖新邨')
  await waitFor(() => page().getByDisplayValue('翠苑街道'))
  await tap('确定')
  await waitFor(() => dialogs().getByText('添加成功'))
  expect(await loadStored()).toContainEqual(expect.objectContaining({
    address: expect.stringMatching(/^浙江省杭州市西湖区.+路\d+号翠湖新邨$/), doorNumber: '5幢2单元601室', contactPerson: '张敏', contactPhone: '13911112222',
    addressTitle: '2', addressLongitude: 120.1312, isDefault: '0',
  }))
})

test('if the phone has no position, the user can type an address, which then has no coordinates', async () => {
  setPhonePosition(undefined)
  // The map fails as well as the position, which leaves typing as the only way. The real map is
  // put back as soon as the failure has been shown.
  phoneMap.replace({ choosePlace: () => Promise.reject(new Error('no map')), openPlace: async () => {} })
  await openApp('/pagesSub/address/address-add')
  await waitFor(() => dialogs().getByText('定位未开启，请手动输入地址或点击地图选点'))
  fireEvent.click(page().getByLabelText('在地图上选择'))
  await waitFor(() => dialogs().getByText('无法打开地图，请手动输入地址'))
  phoneMap.replace(undefined)
  await fill('李想', '13912345678', '1号楼101')
  await type(/请输入或点击/, '城西路9号')
  await tap('确定')
  await waitFor(() => dialogs().getByText('添加成功'))
  expect(await loadStored()).toContainEqual(expect.objectContaining({ address: '城西路9号', ...noPosition }))
})

// The last value is the place that the map lists: in the first row the one at the rough position,
// in the second one that appears without any position.
test.each([
  ['only roughly', { longitude: 120.2241, latitude: 30.2019, accuracy: 2000 }, '金桂花园'],
  ['not at all', undefined, '江畔云庭'],
])('if the phone knows its position %s, neither the page nor the map proposes an address', async (_how, found, shown) => {
  // The 300 ms delay keeps the searching message on the page long enough to be found. Its
  // disappearance then shows that the search has ended, so the missing proposal isn't just a late
  // one.
  const locate = () => wait(300).then(() => found ?? Promise.reject(new Error('denied')))
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate })
  await openApp('/pagesSub/address/address-add')
  await page().findByText('正在查找您的位置…')
  await waitFor(() => expect(page().queryByText('正在查找您的位置…')).toBeNull())
  expect(page().queryByText(new RegExp(shown))).toBeNull()
  fireEvent.click(await page().findByLabelText('在地图上选择'))
  const map = within(await dialogs().findByLabelText('选择位置'))
  await map.findByText(shown)
  // The place is listed but not preselected: the button stays disabled until the user picks one.
  expect(map.getByRole<HTMLButtonElement>('button', { name: '确定' }).disabled).toBe(true)
})

test('in the assistant\'s form, who gives up waiting for the map\'s places can type the address', async () => {
  for (const call of ['geocode/regeo', 'getAddressByLocation']) delayAnswers(call)
  await openApp('/pagesSub/aiCorvi/ai-address-add')
  // The map is cancelled twice while both answers are held back, first at once and then after 3.1
  // seconds. Only then must the field accept typed text.
  for (const patience of [0, 3100]) {
    fireEvent.click(await page().findByPlaceholderText('请选择收货地址'))
    const map = within(await dialogs().findByLabelText('选择位置'))
    await wait(patience)
    await tap('取消', () => map)
    await waitFor(() => expect(dialogs().queryByLabelText('选择位置')).toBeNull())
  }
  await type(/请输入或点击/, '城西路9号')
  await page().findByDisplayValue('城西路9号')
})

test('if the phone finds its position late, the place that the user has chosen stays on the map, and the page proposes no other one', async () => {
  let findPhone = () => {}
  // The promise stays open until `findPhone` is called, so the test decides that the position
  // arrives after the user has chosen a place.
  const located = new Promise<Position>(resolve => (findPhone = () => resolve({ longitude: 120.2103, latitude: 30.2084 })))
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate: () => located })
  await openApp('/pagesSub/address/address-add')
  fireEvent.click(await page().findByLabelText('在地图上选择'))
  const map = within(await dialogs().findByLabelText('选择位置'))
  fireEvent.input(map.getByPlaceholderText('搜索地点'), { target: { value: '金桂' } })
  await tap('金桂花园', () => map)
  await tap('确定', () => map)
  const pin = await page().findByAltText(/金桂花园$/)
  // The pin's style holds its place on the map. Comparing it before and after the position arrives
  // shows that the map hasn't moved.
  const { cssText } = pin.style
  findPhone()
  await waitFor(() => expect(document.querySelector('.page.top .map-phone')).toBeTruthy())
  expect(page().getByAltText(/金桂花园$/).style.cssText).toBe(cssText)
  // An absence can't be waited for, so a late proposal gets 300 ms to appear before the check.
  await wait(300)
  expect(page().queryByText(/^距您/)).toBeNull()
})

test('the map goes to the phone\'s position even if it is still gliding when the user asks for that', async () => {
  await openApp('/pagesSub/address/address-add')
  fireEvent.click(await page().findByLabelText('在地图上选择'))
  const map = within(await dialogs().findByLabelText('选择位置'))
  await waitFor(() => expect(document.querySelector('.place-chooser .leaflet-container')).toBeTruthy())
  const canvas = document.querySelector('.place-chooser .leaflet-container')!
  // Leaflet ignores a mouse press that isn't from the main button, hence `which`. It derives the
  // glide from the speed of the last moves, here 20 px about every 10 ms, so releasing right after
  // them keeps the map moving.
  fireEvent.mouseDown(canvas, { clientX: 300, which: 1 })
  for (const clientX of [280, 260, 240]) {
    fireEvent.mouseMove(canvas, { clientX })
    await wait(10)
  }
  fireEvent.mouseUp(canvas)
  const locate = () => wait(1500).then(() => ({ longitude: 120.1312, latitude: 30.29 }))
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate })
  fireEvent.click(map.getByRole('button', { name: '我的位置' }))
  await map.findByText('听雨路1367号')
})

test('a typed address has no coordinates, even if the phone knows its position', async () => {
  await openApp('/pagesSub/address/address-add')
  // The proposal must be there first, so that the form already has coordinates which the typed
  // address has to discard.
  await waitFor(() => page().getByText(/距您0m/))
  await fill('李想', '13912345678', '1号楼101')
  await type(/请输入或点击/, '北京市朝阳区建国路1号')
  await tap('确定')
  await waitFor(async () => expect(await loadStored()).toContainEqual(expect.objectContaining({ address: '北京市朝阳区建国路1号', ...noPosition })))
})

test('an address from the map is saved with its district, even if saved at once, and a newly typed one has no district', async () => {
  const office = await findWithStreet()
  const saved = async () => (await loadStored()).find(({ id }) => id === office.id)
  phoneMap.replace({
    choosePlace: async () => ({ name: '金桂花园', address: '春澜路', longitude: 120.2241, latitude: 30.2019 }), openPlace: async () => {},
  })
  await openApp(list)
  await push('/pagesSub/address/address-add', { id: office.id })
  await waitFor(() => page().getByDisplayValue(office.streetName))
  fireEvent.click(page().getByLabelText('在地图上选择'))
  await waitFor(() => page().getByDisplayValue('春澜路金桂花园'))
  // Saves as soon as the address text appears, without waiting for the street on the page. The
  // stored district shows that saving doesn't lose it.
  await tap('确定')
  await waitFor(async () => expect(await saved()).toMatchObject({ address: '春澜路金桂花园', areaName: '滨江区', streetName: '西兴街道' }))

  await push('/pagesSub/address/address-add', { id: office.id })
  // Waits until the saved street has been loaded, so that the empty fields expected below come
  // from typing and not from a form that was still blank.
  await waitFor(() => page().getByDisplayValue('西兴街道'))
  await type(/请输入或点击/, '城西路9号')
  await tap('确定')
  await waitFor(async () => expect(await saved()).toMatchObject({ address: '城西路9号', ...noPlace }))
  phoneMap.replace(undefined)
})

test('a street that the user has chosen stays, even if the server later describes the same place in other words', async () => {
  const office = await findWithStreet()
  let times = 0
  // The counter makes each description differ, "第1次" and then "第2次", so a comparison of whole
  // answers would take the same place for a new one and replace the user's street.
  const restore = rewriteAnswers('/getAddressByLocation', place => ({ ...place, recommendAddress: `第${++times}次` }))
  phoneMap.replace({
    choosePlace: async () => ({ name: '金桂花园', address: '春澜路', longitude: 120.2241, latitude: 30.2019 }), openPlace: async () => {},
  })
  await openApp(list)
  const letThrough = delayAnswers('/areaStreet/list')
  await push('/pagesSub/address/address-add', { id: office.id })
  await waitFor(() => page().getByDisplayValue(office.streetName))
  letThrough()
  fireEvent.click(page().getByLabelText('在地图上选择'))
  // `getByText` throws while the street isn't listed, so `waitFor` repeats the click until the
  // picker shows the streets of the new place.
  await waitFor(() => {
    fireEvent.click(page().getByDisplayValue('西兴街道'))
    page().getByText('长河街道')
  })
  await tap('长河街道')
  await tap('确认')
  await waitFor(() => page().getByDisplayValue('长河街道'))
  await push('/pagesSub/mime/about')
  await back()
  // Coming back may make the page ask for the place again. Half a second gives a second answer
  // time to overwrite the street before the check.
  await new Promise(resolve => setTimeout(resolve, 500))
  page().getByDisplayValue('长河街道')
  restore()
  phoneMap.replace(undefined)
})

test('saving one field of an address keeps the changes that were made to other fields on another phone', async () => {
  const [address] = await loadStored()
  await openApp(list)
  await push('/pagesSub/address/address-add', { id: address.id })
  await waitFor(() => page().getByDisplayValue(address.doorNumber))
  const { updateUserAddressManage } = await import('@/api/address')
  // This stands for the other phone. It runs after the page has loaded the address, so the form
  // holds older values, and sending them all back would undo this change.
  await updateUserAddressManage({ id: address.id, address: '春澜路356号', doorNumber: '7幢501室', isDefault: '1' })
  await type('请输入收货人手机号', '13912345678')
  await tap('确定')
  await waitFor(async () => expect((await loadStored()).find(({ id }) => id === address.id))
    .toMatchObject({ address: '春澜路356号', doorNumber: '7幢501室', contactPhone: '13912345678' }))
})

test('an edited address is sent with all its fields, and gets the district of its position if it has none', async () => {
  // The record has coordinates but no district, and a `userId` that the test never enters. The
  // first must be looked up from the position, the second must come back unchanged.
  sandbox.get('/app/userAddressManage/77', () => ({
    id: '77', address: '金桂花园', doorNumber: '1幢', addressLongitude: '120.2241', addressLatitude: '30.2019',
    contactPerson: '王晓梅', contactPhone: '13800000001', isDefault: 0, userId: 'kept',
  }))
  let sent: object | undefined
  sandbox.put('/app/userAddressManage', ({ body }) => void (sent = body))
  await openApp(list)
  await push('/pagesSub/address/address-add', { id: 77 })
  await waitFor(() => page().getByDisplayValue('西兴街道'))
  await type(/请输入楼栋/, '2幢')
  await tap('确定')
  await waitFor(() => expect(sent).toMatchObject({ id: '77', doorNumber: '2幢', areaName: '滨江区', streetName: '西兴街道', userId: 'kept' }))
})

test('a new place doesn\'t keep the street of the old one, even if the server can\'t find its street', async () => {
  const home = await findWithStreet()
  phoneMap.replace({
    choosePlace: async () => ({ name: '湖光影城', address: '西湖区', longitude: 120.1, latitude: 30.3 }), openPlace: async () => {},
  })
  // The refusal leaves the new place without a street. The empty codes must still be sent, because
  // `toMatchObject` fails if they are missing, and so the old street can't survive on the server.
  sandbox.get('/app/userAddressManage/getAddressByLocation', () => {
    throw new Refusal('系统繁忙')
  })
  let sent: object | undefined
  sandbox.put('/app/userAddressManage', ({ body }) => void (sent = body))
  await openApp(list)
  await push('/pagesSub/address/address-add', { id: home.id })
  await waitFor(() => page().getByDisplayValue(home.streetName))
  fireEvent.click(page().getByLabelText('在地图上选择'))
  await waitFor(() => dialogs().getByText('系统繁忙'))
  await tap('确定')
  await waitFor(() => expect(sent).toMatchObject({ address: '西湖区湖光影城', areaCode: '', streetCode: '', streetName: '' }))
  phoneMap.replace(undefined)
})

test('the page for choosing an address starts with the default one, and without a default the user must choose', async () => {
  const picked: string[] = []
  const stop = appEvents.on('getAddressInfo', ({ address }) => picked.push(address))
  // The default is second in the list, so a page that simply took the first address would report
  // "别处". With 0, neither entry is a default.
  async function confirm(isDefault: number) {
    sandbox.get('/app/userAddressManage/list', () => [
      { id: '1', address: '别处', doorNumber: '', isDefault: 0 }, { id: '2', address: '家', doorNumber: '', isDefault },
    ])
    await push('/pagesSub/address/address-select')
    await tap('确定')
  }
  await openApp(list)
  await confirm(1)
  await waitFor(() => expect(picked).toEqual(['家']))
  await confirm(0)
  await waitFor(() => dialogs().getByText('请选择地址'))
  // The length is still 1 after the message, so the second attempt hasn't reported an address.
  expect(picked).toHaveLength(1)
  stop()
})
