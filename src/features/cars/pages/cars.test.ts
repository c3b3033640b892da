/*
 * Runs the pages for the list and the form of cars against a sandbox server. The user signs in
 * once, and the tests then act through the page as a user would: they type plates on the app's own
 * keyboard and tap buttons. They check the result in the sandbox's data or in the body of a
 * request. Several tests change a car on the server while its form is open, or lose an answer,
 * because the form must not overwrite newer data or save a car twice. The cars stay in one shared
 * array from test to test, so the order of the tests matters.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { topPage } from '@/platform/pages'
import { store } from '@/store'
import { plateNumberPattern } from '@/utils/plateNumber'
import { vehiclesOf } from '~/sandbox/features/cars/userVehicles'
import { Refusal } from '~/sandbox/http'
import { tokenOf } from '~/sandbox/world'
import { awaitPage, dialogs, openApp, page, signIn, tap } from '~/test/app'
import { goOfflineAfter, loseAnswers, sandbox } from '~/test/sandbox'

/**
 * This is the array the sandbox itself works on. A test can read what the app saved and can also
 * change a car without the app's knowledge.
 */
const vehicles = vehiclesOf(sandbox.world)

beforeAll(async () => {
  await openApp()
  await signIn()
})
// Puts the list of cars on top before each test. Tests about the form open it themselves.
beforeEach(() => openApp('/pagesProperty/carmanage/carmanage'))

/**
 * Types a plate key by key in the topmost page. The keys on offer may change after each character,
 * so each click waits until its key exists. The last click takes the first button in the popup,
 * which confirms the plate.
 */
async function typePlate(plate: string) {
  for (const key of plate) {
    await waitFor(() => fireEvent.click(within(document.querySelector<HTMLElement>('.page.top .keys')!).getByText(key)))
  }
  fireEvent.click(document.querySelector('.page.top .van-popup .van-button')!)
}

test('a new car comes first in the list and waits for its review; it is saved once, though the answer got lost', async () => {
  await tap('添加车辆')
  // An empty form must ask for the plate and stay open, so the rest of the test can go on in it.
  await tap('确定')
  await waitFor(() => page().getByText('请输入车牌号'))
  fireEvent.click(page().getByPlaceholderText('请填写车牌号'))
  await typePlate('浙A12345')
  await waitFor(() => expect(page().getByPlaceholderText<HTMLInputElement>('请填写车牌号').value).toBe('浙A12345'))
  const before = vehicles.length
  // The first save reaches the server but its answer is lost. A second car in the list would show
  // that the app sent the car again as a new one, hence the check for exactly `before + 1`.
  loseAnswers('/userVehicle', 1)
  fireEvent.click(document.querySelector('.page.top .bottom-bar button')!)
  await waitFor(() => page().getByText('浙A12345'))
  // "0" is the status of a car that waits for review. The user entered no house, so 101 and 91
  // come from the app.
  expect(vehicles[0]).toMatchObject({ licensePlate: '浙A12345', status: '0', communityId: '101', houseId: '91' })
  expect(vehicles).toHaveLength(before + 1)
})

test('a changed car keeps its house, and the page of a deleted car says that the car doesn\'t exist', async () => {
  // The car lies in house 92, not in the house 91 that a new car gets. A form that filled in the
  // current house would fail here.
  const second = { id: '9', userId: '1', licensePlate: '浙AF66666', isDefault: '0', status: '0', communityId: '102', houseId: '92' }
  vehicles.push(second)
  await openApp('/pagesProperty/carmanage/addCar?id=9')
  fireEvent.click(await page().findByRole('switch'))
  // The form has already loaded the car with status "0". The request must carry the "1" set here,
  // or saving the switch would undo the approval.
  second.status = '1'
  // Takes the place of the sandbox's own handler, so the body can be checked just as the app sent
  // it.
  const sent = new Promise(resolve => sandbox.put('/app/userVehicle', ({ body }) => resolve(body)))
  await tap('确定')
  expect(await sent).toMatchObject({ id: '9', isDefault: '1', status: '1', communityId: '102', houseId: '92' })

  vehicles.splice(vehicles.indexOf(second), 1)
  await openApp('/pagesProperty/carmanage/addCar?id=9')
  await page().findByText('车辆不存在')
})

test.each([
  ['nothing', {}, ['101', '91']],
  ['its community', { communityId: '102' }, ['102', '92']],
  ['its house', { houseId: '92' }, ['102', '92']],
  ['a community where the user has no house', { communityId: '103' }, ['103', '']],
])('if the server knows only this of a changed car, the app adds a house that fits: %s', async (_known, known, place) => {
  const sent = vi.fn()
  // Both ids are null unless `known` brings one. With `{ houseId: '92' }` the server names no
  // community, and the app has to find 102 by way of the house.
  sandbox.get('/app/userVehicle/:id', () => ({ ...vehicles[0], communityId: null, houseId: null, ...known }))
  // Turns a missing house into an empty string, so one expected pair fits whether the app sends
  // null, an empty string or nothing.
  sandbox.put('/app/userVehicle', ({ body: { communityId, houseId } }) => sent([communityId, houseId || '']))
  await openApp('/pagesProperty/carmanage/addCar?id=1')
  fireEvent.click(await page().findByRole('switch'))
  await tap('确定')
  await awaitPage('pages/home/home')
  expect(sent).toHaveBeenCalledWith(place)
})

test('a new car belongs to a house that was just approved, even if the current house still waits', async () => {
  const { houses } = sandbox.world
  // A copy of an approved house with ids of its own and status "0". If the app simply took the
  // current house, the car would get the house id "wrong".
  const waiting = { ...houses[0], id: 'wrong', houseId: 'wrong', doorNumber: '3幢1单元1201室', approvalStatus: '0', isDefault: '0' }
  houses.push(waiting)
  store.SET_currentHouse(waiting)
  // The store now knows just the waiting house. The approved house 91 is in the sandbox's list, so
  // the app has to ask the server for it.
  store.houseList = [waiting]
  await openApp('/pagesProperty/carmanage/addCar')
  fireEvent.click(await page().findByPlaceholderText('请填写车牌号'))
  await typePlate('浙A54321')
  await page().findByDisplayValue('浙A54321')
  fireEvent.click(document.querySelector('.page.top .bottom-bar button')!)
  await awaitPage('pages/home/home')
  expect(vehicles[0]).toMatchObject({ licensePlate: '浙A54321', communityId: '101', houseId: '91' })
  // Finding another house for the car must not switch the house that the user has chosen.
  expect(store.currentHouse.houseId).toBe('wrong')
})

test.each([
  ['an approved', '1'], ['a waiting', '0'],
])('after a reload, %s house is enough for a new car, even if the server can\'t list the houses', async (_state, approvalStatus) => {
  // Refuses both requests that could bring the houses, which leaves the app with what the store
  // holds.
  const fail = () => {
    throw new Refusal('系统繁忙')
  }
  sandbox.get('/getInfo', fail)
  sandbox.get('/app/userHouseInfo/myList', fail)
  store.SET_token(tokenOf('13800000001', 0, 'reloaded'))
  store.houseList = []
  // With the list empty, the current house is the one house left to take. The two runs differ in
  // its status alone.
  store.currentHouse = { ...store.currentHouse, approvalStatus }
  await openApp('/pagesProperty/carmanage/addCar')
  fireEvent.click(await page().findByPlaceholderText('请填写车牌号'))
  await typePlate('浙A54321')
  await page().findByDisplayValue('浙A54321')
  fireEvent.click(document.querySelector('.page.top .bottom-bar button')!)
  await waitFor(() => expect(vehicles[0]).toMatchObject({ licensePlate: '浙A54321', communityId: '101', houseId: '91' }))
  await awaitPage('pages/home/home')
})

test('the user can\'t change the plate of an approved car', async () => {
  await tap('浙A8K21M')
  fireEvent.click(await waitFor(() => page().getByPlaceholderText('请填写车牌号')))
  await waitFor(() => dialogs().getByText('您的车辆已审核通过，无需填写车牌号'))
  // The query still names car 1, so the form stayed open behind the dialog.
  expect(topPage()!.query.id).toBe('1')
})

test('if a car is approved, and made the default car elsewhere, while the user changes its plate, it stays both', async () => {
  const waiting = vehicles.find(({ id }) => id === '2')!
  // Keeps the old plate as a string before the form changes anything, for the checks that it comes
  // back.
  const { licensePlate } = waiting
  const sent = vi.fn()
  sandbox.put('/app/userVehicle', ({ body }) => sent(body))
  // Finds the button by its place, because the keyboard for plates has a button with the same name.
  const save = () => fireEvent.click(document.querySelector('.page.top .bottom-bar button')!)
  await openApp('/pagesProperty/carmanage/addCar?id=2')
  fireEvent.click(await waitFor(() => page().getByPlaceholderText('请填写车牌号')))
  await typePlate('浙B12345')
  await waitFor(() => page().getByDisplayValue('浙B12345'))
  // Approves the car on the server after the new plate was typed. The first save must notice this,
  // show the dialog, restore the old plate and send nothing.
  Object.assign(waiting, { status: '1', isDefault: '1' })
  save()
  await waitFor(() => dialogs().getByText('您的车辆已审核通过，无需填写车牌号'))
  await waitFor(() => page().getByDisplayValue(licensePlate))
  expect(sent).not.toHaveBeenCalled()
  // Clicks again on each try, since one click could come before the form is ready. The check
  // accepts any matching call, so more than one request does no harm.
  await waitFor(() => {
    save()
    expect(sent).toHaveBeenCalledWith(expect.objectContaining({ id: '2', licensePlate, status: '1', isDefault: '1' }))
  })
})

test('a new car was saved, but the answer got lost: sending it again with a change doesn\'t undo its approval', async () => {
  const save = () => fireEvent.click(document.querySelector<HTMLElement>('.page.top .bottom-bar button')!)
  await openApp('/pagesProperty/carmanage/addCar')
  fireEvent.click(await waitFor(() => page().getByPlaceholderText('请填写车牌号')))
  await typePlate('浙C12345')
  await waitFor(() => page().getByDisplayValue('浙C12345'))
  // Cuts the connection once the car has reached the server, so that the form doesn't learn of its
  // success. `comeBack` restores the connection.
  const comeBack = goOfflineAfter('/userVehicle')
  save()
  await waitFor(() => expect(vehicles[0].licensePlate).toBe('浙C12345'))
  // The first attempt must have ended before the connection returns. Otherwise it could still
  // succeed by itself, and there would be no second save to test.
  await waitFor(() => expect(document.querySelector('.page.top .van-button--loading')).toBeNull())
  comeBack()
  vehicles[0].status = '1'
  fireEvent.click(page().getByRole('switch'))
  // Listens for PUT: the second save has to change the stored car, although the form was opened
  // for a new one.
  const sent = new Promise(resolve => sandbox.put('/app/userVehicle', ({ body }) => resolve(body)))
  save()
  expect(await sent).toMatchObject({ licensePlate: '浙C12345', isDefault: '1', status: '1' })
  await awaitPage('pages/home/home') // Otherwise this form could close the page of the next test.
})

test('the plates of ordinary and of new-energy cars are valid, and wrong plates aren\'t', () => {
  // An ordinary plate has five characters after the region's letter and a new-energy plate has
  // six. Of the wrong ones, 京A1234I has a letter that plates don't use, and 京A123456 has six
  // digits without a letter among them.
  const valid = ['京A12345', '京A1234学', '京AD12345', '京A12345D', '粤BA01096', '浙AG12345', '浙A12345K']
  const wrong = ['京A1234I', '京A123456', '京AL12345', 'A12345', '']
  // One comparison covers both lists: a valid plate that fails would be absent from the result,
  // and a wrong plate that passes would be extra.
  expect([...valid, ...wrong].filter(plate => plateNumberPattern.test(plate))).toEqual(valid)
})
