/*
 * Checks the care features through both the record functions and the real pages. Requests for
 * child and elder care live in the phone's storage, so those tests add records directly and switch
 * accounts to see who can read them. Rentals and pick-ups that go to the server meet a sandbox
 * instead, where a test can replace a route to capture what was sent or to refuse it. The elder
 * requests are removed and the default user signs in before each test, while other stored records
 * may stay.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { formatAddress } from '@/platform/pages'
import { phone } from '@/platform/phone'
import { careServicesOf, userCareServices } from '~/sandbox/features/care/userCareServices'
import { Refusal } from '~/sandbox/http'
import { dialogs, inPage, openApp, page, signIn, tap, type } from '~/test/app'
import { goOfflineAfter, restoreGuarantees, sandbox } from '~/test/sandbox'
import { careForms } from './careForms'
import { buildCareTimeline, cancelCareRequest, careKinds, estimateFee, type CareRequest } from './careRequests'
import { dispatchKinds } from './dispatch'
import { findMistake } from './fields'
import { jobKinds } from './jobs'
import { momentNow } from './phoneRecords'
import { pickups } from './pickups'
import { useCareService } from './useCareService'

/**
 * The same store that the pages for elder care use, so a record added here appears on them.
 */
const { records } = careKinds.old
/**
 * Makes a complete elder care request without `id`, `status` and `createTime`, which the store
 * adds. Only the name varies, so that tests can tell requests apart. It has an illness as well as
 * a medicine, because a carer may read only the second.
 */
const request = (name: string): Omit<CareRequest, 'id' | 'status' | 'createTime'> => ({
  elderInfo: { name, age: '79', gender: '女', healthStatus: ['半自理'], medicalHistory: ['高血压'], medications: ['降压药'] },
  serviceInfo: { time: '', duration: '2', location: '滨江花园1幢', serviceItems: ['陪同散步'], requirements: '' },
  contactInfo: { name: '王晓梅', phone: '13800000001', relation: '女儿' },
  agreement: true, serviceRecords: [],
})

beforeAll(() => openApp())
beforeEach(async () => {
  // Several tests compare the whole list of elder requests, so one left over from an earlier test
  // would make them fail.
  localStorage.removeItem('elderCareServices')
  await signIn()
})

test('a manager assigns a request, the chosen carer does it, the family rates it, and nobody else sees it', async () => {
  const { id } = records.add(request('王奶奶'))
  // An unrelated account must find nothing in any of the three lists: its own requests, a carer's
  // jobs and a manager's open requests.
  await signIn('13800000002')
  expect([records.listOwn(), jobKinds.old.listTasks(), await dispatchKinds.old.listTasks()]).toEqual([[], [], []])

  await signIn('13800000005')
  expect(await dispatchKinds.old.listTasks()).toMatchObject([{ id, isOpen: true }])
  const staff = { id: '6', name: '吴阿姨', phone: '13900000041', certificates: ['养老护理员'] }
  // The job goes to the account with the id '6', which signs in below as 13800000006. The phone
  // number in `staff` is a different one and plays no part in this.
  expect(dispatchKinds.old.assign(id, staff)).toBeTruthy()
  // The request is no longer open after the first assignment, so a second one gets `undefined` and
  // changes nothing.
  expect(dispatchKinds.old.assign(id, staff)).toBeUndefined()
  expect(jobKinds.old.listTasks()).toEqual([])

  await signIn('13800000006')
  for (const title of ['上门服务', '看护完成']) {
    // The list is read again for each step, because the first step changes the stored task and the
    // second must start from that.
    const [task] = jobKinds.old.listTasks()
    // Searches the whole task as text, so the illness is found in whatever field it might turn up.
    expect(JSON.stringify(task)).not.toContain('高血压')
    // `Object.fromEntries` takes the label and the value of each fact and ignores the rest. The
    // duration '2' has become '2小时', and the emergency contact is the ordinary contact, because
    // this request names no other.
    expect(Object.fromEntries(task.needs!)).toMatchObject({ 在服用药物: '降压药', 服务项目: '陪同散步', 服务时长: '2小时', 紧急联系人: '13800000001' })
    jobKinds.old.takeNextStep(task, { title, time: '2026/1/2 09:00:00', text: '', photos: [] })
  }

  await signIn()
  await openApp(`/pagespropertyServices/care-old/detail?id=${id}`)
  await waitFor(() => page().getByText('看护完成'))
  // The rating has one radio button per point, so the button at index 4 gives the score 5 that is
  // expected below.
  await tap('评价服务')
  ;(await waitFor(() => page().getAllByRole('radio')))[4].click()
  await type(/说说/, '很细心')
  await tap('提交评价')
  await waitFor(() => expect(records.findOwn(id)).toMatchObject({ status: 'completed', evaluation: { score: 5, content: '很细心' } }))
})

test('only one driver can get the task of fetching a child', () => {
  pickups.addSamples()
  const { id } = pickups.listAll()[0]
  const staff = (name: string) => ({ id: name, name, phone: '13900000041', certificates: [] })
  expect(dispatchKinds.pickup.assign(id, staff('许老师'), '浙A12345')).toBeTruthy()
  // The second driver is turned down, and the record must still name the first one with the
  // vehicle number given for him.
  expect(dispatchKinds.pickup.assign(id, staff('吴阿姨'))).toBeFalsy()
  expect(pickups.findOwn(id)?.driver).toMatchObject({ name: '许老师', vehicleNumber: '浙A12345' })
})

test('if the phone has no storage left, the app says so and keeps the old records', () => {
  records.add(request('王奶奶'))
  // Replacing `setItem` on the prototype makes every write to `localStorage` fail, as it does on a
  // full phone.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => { throw new Error('QuotaExceededError') })
  expect(() => records.add(request('王爷爷'))).toThrow('手机存储空间不足')
  // A change to an existing record must report the full storage too, not only the adding of a new
  // one.
  expect(() => cancelCareRequest('old', records.listOwn()[0].id)).toThrow('手机存储空间不足')
  // Writing must work again before `addSamples` is called. Otherwise the last check would pass
  // merely because nothing could be stored.
  full.mockRestore()
  expect(records.listOwn().map(({ elderInfo }) => elderInfo?.name)).toEqual(['王奶奶'])
  records.addSamples()
  expect(records.listOwn()).toHaveLength(1)
})

test('a care request shows when each step was done, estimates the price, and names the first mistake in the form', () => {
  // Puts an asterisk before the time of each active step. So '*' is an active step without a known
  // time, and '' is a step that has not been reached.
  const steps = (status: string, createTime: string, startTime?: string) =>
    buildCareTimeline({ ...request(''), id: '', status, createTime, startTime }).map(({ time, active }) => active ? `*${time}` : time)
  expect(steps('pending', '2025/3/1 23:50:00')).toEqual(['*2025/3/1 23:50:00', '', '', '', ''])
  // 15 and 30 minutes after 23:50 are 00:05 and 00:20 of the next day, so the date must change as
  // well. The service itself is active because of the start time, but shows no time.
  expect(steps('processing', '2025/3/1 23:50:00', '2025/3/2 09:00:00').slice(1)).toEqual([
    '*2025/3/2 00:05:00', '*2025/3/2 00:20:00', '*', '',
  ])
  // For a request made just now, both estimates lie in the future. The steps are active, but their
  // times stay empty.
  expect(steps('processing', momentNow()).slice(1)).toEqual(['*', '*', '', ''])
  expect(steps('cancelled', '2025-03-01 09:05')).toHaveLength(1)
  // Without a number the price is open. '0' still counts as a number, and '2小时' is read as 2,
  // which gives 2 × 75 = 150.00.
  expect(['', '0', '3', '2小时'].map(duration => estimateFee(duration, 75))).toEqual(['面议', '0.00', '225.00', '150.00'])

  // The backup contact's number is wrong in each case, so its message appears only when all
  // earlier checks pass.
  const child = (age: string, phone = '13800000001') => findMistake({
    ...request(''), childInfo: { name: '圆圆', age },
    contactInfo: { name: '王', phone, relation: '母亲', emergencyContact: { name: '李', phone: '12800000001', relation: '父亲' } },
  }, careForms.child.checks)
  // 2 and 15 lie just outside the permitted ages, while 3 and 14 are the limits and pass. In the
  // third case both phone numbers are wrong, and the first one is named.
  expect([child('2'), child('15'), child('3', '12345678901'), child('14')])
    .toEqual(['儿童年龄必须在3-14岁之间', '儿童年龄必须在3-14岁之间', '请输入正确的手机号', '请输入正确的备用联系人手机号'])
})

test('a changed rental is sent with all its fields, and special characters in its text stay', async () => {
  const [thing] = careServicesOf(sandbox.world)
  // `thing` is the sandbox's own record, so this changes what the server answers. The remark has
  // characters with a special meaning in addresses, which would cut or alter the text if it were
  // not encoded.
  Object.assign(thing, { remark: '推车 50% 新 & 雨罩=送? #1', isUrgent: false })
  let sent: Record<string, unknown> = {}
  sandbox.put('/app/userCareServices', call => void (sent = call.sent as typeof sent))
  await openApp('/pagespropertyServices/materials-rent/materials-rent')
  await tap(thing.remark)
  await waitFor(() => page().getByDisplayValue(thing.remark))
  // The status changes on the server while the form is already open. The app must therefore send
  // the newest value of a field that the user didn't touch, and not the one it loaded earlier.
  thing.status = '3'
  await type('请填写联系人', '王女士')
  await tap('确定')
  await waitFor(() => dialogs().getByText('修改成功'))
  expect(sent).toMatchObject({ id: expect.anything(), contactName: '王女士', remark: thing.remark })
  expect(String(sent.status)).toBe('3')
  // The server sent `false`. The app reads this as "0", but must send back the original value.
  expect(sent.isUrgent).not.toBe('0')
})

test('after the server has refused the changes of a rental, the form still has them when it opens again', async () => {
  const [thing] = careServicesOf(sandbox.world)
  sandbox.put('/app/userCareServices', () => { throw new Refusal('系统繁忙') })
  // The row is found by the old remark both times, because the server refused the change and its
  // list still has that text.
  const open = async () => {
    await openApp('/pagespropertyServices/materials-rent/materials-rent')
    await tap(thing.remark)
  }
  await open()
  await type('请填写备注', '推车九成新，送雨罩和脚套')
  await tap('确定')
  await dialogs().findByText('系统繁忙')
  await open()
  await waitFor(() => page().getByDisplayValue('推车九成新，送雨罩和脚套'))
  // Giving up the changes must bring back the text from the server.
  await tap('放弃修改')
  await page().findByDisplayValue(thing.remark)
})

test('a rental is deleted only after a confirmation', async () => {
  const removed: string[] = []
  sandbox.delete('/app/userCareServices/:id', ({ params }) => void removed.push(params.id))
  const [kept, given] = careServicesOf(sandbox.world)
  await openApp('/pagespropertyServices/materials-rent/materials-rent')
  for (const [thing, answer] of [[kept, '取消'], [given, '确定']] as const) {
    // Each row has its own delete button, so the search is limited to the row around this remark.
    const row = await waitFor(() => page().getByText(thing.remark).closest<HTMLElement>('.swipe-row')!)
    fireEvent.click(within(row).getByText('删除'))
    await tap(answer, dialogs)
  }
  await waitFor(() => dialogs().getByText('删除成功'))
  // The success message has appeared by now, so the call has been made. The rental whose question
  // was answered with '取消' must not be among the ids.
  expect(removed).toEqual([given.id])
})

test('after a request for a pick-up, the user reads that the property management must still agree', async () => {
  // The form gets these values through the address, as JSON. The year 2099 keeps the time in the
  // future.
  const asked = {
    contactName: '王晓梅', phone: '13800000001', caredPersonName: '圆圆', caredPersonAge: '8', pickUpAddress: '滨江实验小学', dropOffAddress: '5幢803室',
    careTime: '2099年09月01日 16:00', childPhoto: careServicesOf(sandbox.world)[0].childPhoto,
  }
  // Records the number instead of calling it. The button shows the number with a hyphen, but it
  // must be dialled without one.
  const dial = vi.fn(async () => {})
  phone.replace({ dial })
  await openApp(formatAddress({ path: 'pagespropertyServices/pick-drop-child/apply', query: { dataInfo: JSON.stringify(asked) } }))
  await tap('确定')
  await waitFor(() => page().getByText('物业在电话里答应了，才会有人去接孩子。'))
  await tap('拨打 0571-86660110')
  await waitFor(() => expect(dial).toHaveBeenCalledWith('057186660110'))
  await tap('查看申请')
  await waitFor(() => page().getByText(/^圆圆/))
})

test('sample records are marked, nobody can call their phone numbers, and they disappear with the first real record', async () => {
  for (const name of ['childDetail', 'elderlyDetail', 'childPickupDetail']) {
    await openApp(`/pagesSub/propertyManage/assignTask/${name}`)
    await waitFor(() => page().getByText(/^以下为演示内容/))
    await waitFor(() => page().getByRole('button', { name: '确认派单' }))
  }

  // Removes the stored jobs under the key that `careTasks` uses, so that the page for carers
  // starts with its samples.
  localStorage.removeItem('childAcceptServices')
  const pages = ['care-old/care-old', 'pick-drop-child/pick-drop-child', 'order-accept/accept-child/accept-child']
  for (const name of pages) {
    await openApp(`/pagespropertyServices/${name}`)
    await waitFor(() => page().getByText('以下为演示内容'))
  }
  // This customer comes from the samples in `careTasks`, where the phone numbers contain
  // asterisks, so the app must refuse to dial.
  await tap('李女士')
  await tap('联系客户')
  await dialogs().findByText('号码不完整，无法拨打')

  records.add(request('王奶奶'))
  await openApp(`/pagespropertyServices/${pages[0]}`)
  await waitFor(() => page().getByText('王奶奶'))
  // The second search runs only if the first finds nothing, so the result is null only when both
  // the sample and the notice are gone.
  expect(page().queryByText('周奶奶') ?? page().queryByText('以下为演示内容')).toBeNull()
})

test('after a lost answer, the user can correct a rental, and fields that the app doesn\'t know stay', async () => {
  restoreGuarantees('fields')
  const things = careServicesOf(sandbox.world)
  userCareServices(sandbox)
  const { form, submit } = inPage(() => useCareService({ serviceCycle: '1' }))
  Object.assign(form, { contactName: '王晓梅', phone: '13800000001', childPhoto: things[0].childPhoto, remark: '学步车' })
  const goOnline = goOfflineAfter('/app/userCareServices')
  // The server has stored the rental, but its answer doesn't arrive, so the failure is expected
  // and ignored here. The new record is now `things[0]`.
  await submit().catch(() => {})
  goOnline()
  Object.assign(things[0], { isUrgent: false })
  let sent: Record<string, unknown> = {}
  sandbox.put('/app/userCareServices', call => void (sent = call.sent as typeof sent))
  form.remark = '学步车，九成新'
  // This must not be awaited yet: the submission goes on only after the question in the next line
  // has been answered.
  const isSubmitted = submit()
  await tap('替换上次的', dialogs)
  await isSubmitted
  expect(sent.remark).toBe(form.remark)
  // The form doesn't know `isUrgent`. It must be sent, and with the server's value `false` rather
  // than the text "0" that the app reads it as.
  expect([undefined, '0']).not.toContain(sent.isUrgent)
})

test('a new rental never replaces a pick-up whose answer got lost', async () => {
  const things = careServicesOf(sandbox.world)
  userCareServices(sandbox)
  await openApp()
  // Both requests have the same contact and picture, so these alone must not make the rental look
  // like a repetition of the pick-up.
  const common = { contactName: '王晓梅', phone: '13800000001', childPhoto: things[0].childPhoto }
  const child = {
    caredPersonName: '圆圆', caredPersonAge: 8, pickUpAddress: '滨江实验小学', dropOffAddress: '5幢803室', careTime: '2099年09月01日 16:00',
  }
  const pickup = inPage(() => useCareService({ careServiceType: '3', ...child }))
  Object.assign(pickup.form, common)
  const goOnline = goOfflineAfter('/app/userCareServices')
  await pickup.submit().catch(() => {})
  const offer = inPage(() => useCareService({ serviceCycle: '1' }))
  Object.assign(offer.form, common, { remark: '婴儿床' })
  await new Promise(resolve => setTimeout(resolve, 300))
  goOnline()
  void offer.submit()
  // The newest record comes first. Finding both shows that the rental was added beside the pick-up
  // and didn't take its place.
  await waitFor(() => expect(things.slice(0, 2)).toMatchObject([{ remark: '婴儿床' }, { caredPersonName: '圆圆' }]))
})
