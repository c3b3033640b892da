/*
 * Tests the form controls together, on one small screen that is registered under a real page path.
 * The controls write into the shared `form`, and `FormPage` passes a copy of it to `sent` when it
 * sends. Before each test the form is emptied and the page opened afresh, but `sent` isn't cleared
 * there, so tests that depend on earlier calls clear it themselves. The sandbox plays the server,
 * and promises that a test resolves by hand decide when an upload ends.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { Field } from 'vant/es'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, reactive, type Component } from 'vue'
import MeRecord from '@/features/repairs/parts/MeRecord.vue'
import { dismissDialogs } from '@/platform/dialogs'
import { network } from '@/platform/network'
import { back, pressBack, push, relaunch, topPage } from '@/platform/pages'
import { setScreen } from '@/platform/pages/screens'
import { recorder } from '@/platform/recorder'
import { getStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { required } from '@/utils/rules'
import { Refusal } from '~/sandbox/http'
import { choosePictures, dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'
import { createSmsCodeFormatter } from './createTextFormatter'
import FormPage from './FormPage.vue'
import MeCheckboxGroup from './MeCheckboxGroup.vue'
import MeCheckboxItem from './MeCheckboxItem.vue'
import MePicker from './MePicker.vue'
import MeRadioGroup from './MeRadioGroup.vue'
import MeRadioItem from './MeRadioItem.vue'
import MeUpload from './MeUpload.vue'
import NumberField from './NumberField.vue'
import PhoneField from './PhoneField.vue'
import { tellUnsentForms } from './waitingForms'

const path = 'pagesSub/healthdiet/healthdiet'
const empty = {
  kind: '', days: [] as string[], level: '', photos: '', voice: '', phone: '', price: '', age: '',
  dicts: [] as { dictLabel: string, dictValue: string }[],
}
const form = reactive({ ...empty })
const sent = vi.fn()

/**
 * Puts a control into the input slot of a Vant field and ties it to `form[name]`. The photos are
 * the one required entry, so a test that wants to send the form must fill them first.
 */
const field = (label: string, name: keyof typeof form, part: Component, props: object, slot?: () => unknown) =>
  h(Field, { label, name, rules: name === 'photos' ? [required('请上传照片')] : [] }, {
    input: () => h(part, { 'modelValue': form[name], 'onUpdate:modelValue': (value: never) => (form[name] = value), ...props }, slot),
  })

const textField = (label: string, name: keyof typeof form, part: Component, props = {}) =>
  h(part, { placeholder: label, 'modelValue': form[name], 'onUpdate:modelValue': (value: never) => (form[name] = value), ...props })

/**
 * The chips for the kind take their index as name, so '水电' is "0" and '门窗' is "1".
 */
const Screen = defineComponent(() => () => h(FormPage, { onSubmit: () => sent({ ...form }) }, () => [
  field('类型', 'kind', MeRadioGroup, {}, () => ['水电', '门窗'].map((label, index) => h(MeRadioItem, { label, name: String(index) }))),
  field('日子', 'days', MeCheckboxGroup, {}, () => ['A', 'B'].map(name => h(MeCheckboxItem, { label: name, name }))),
  field('等级', 'level', MePicker as Component, { dicts: form.dicts }),
  field('照片', 'photos', MeUpload, { multiple: true, maxCount: 3 }),
  field('语音', 'voice', MeRecord, {}),
  textField('联系方式', 'phone', PhoneField), textField('价格', 'price', NumberField, { maxlength: 7 }),
  textField('年龄', 'age', NumberField, { whole: true, maxlength: 2 }),
]))

beforeAll(async () => {
  setScreen(path, Screen)
  await openApp()
  await signIn()
})
beforeEach(async () => {
  // The copy keeps the arrays of `empty` apart from those of the form. Otherwise a choice pushed
  // into `days` would still be there in the next test.
  Object.assign(form, structuredClone(empty))
  await relaunch(`/${path}`)
})

/**
 * Splitting an empty string gives one empty text, which the filter removes, so no photos means an
 * empty list.
 */
const ids = () => form.photos.split(',').filter(Boolean)

test('a second tap on a chip takes the choice back; a picker shows its option even if the list loads later', async () => {
  // The level is set while `dicts` is still empty, so the picker has no label for "2" and shows
  // its placeholder until the list comes.
  form.level = '2'
  // '门窗' sets the kind to "1". B, A and B again turn the days into B, then B and A, then A alone.
  for (const text of ['门窗', 'B', 'A', 'B']) await tap(text)
  expect([form.kind, form.days]).toEqual(['1', ['A']])
  expect(page().getByText('请选择')).toBeTruthy()
  form.dicts = [{ dictLabel: '紧急', dictValue: '2' }]
  await waitFor(() => page().getByText('紧急'))
  await tap('等级')
  await waitFor(() => expect(document.querySelector('.van-picker')).toBeTruthy())
})

test('a pasted text is cleaned before it is cut to the allowed length, and a full field takes no more digits', async () => {
  // The rows run in order on the same fields, so each text replaces the value of the row before.
  // In '138000013988887777', seven typed digits are followed by a whole number of eleven, and that
  // number must win.
  for (const [label, typed, value] of [
    ['联系方式', '138 1234 5678', '13812345678'], ['联系方式', '138123456789', '13812345678'], ['联系方式', '+86 139-1234-5678', '13912345678'],
    ['联系方式', '1栋302 王晓梅 13800000002', '13800000002'], ['联系方式', '138000013988887777', '13988887777'],
    ['联系方式', '李志远 13912345678 3栋502', '13912345678'],
    ['价格', '1，200.00', '1200.00'], ['价格', '12。5', '12.5'], ['年龄', '１２岁', '12'],
  ]) {
    await type(label, typed)
    // The typed text is compared with itself so that a failure shows which row it belongs to.
    await waitFor(() => expect([typed, page().getByPlaceholderText<HTMLInputElement>(label).value]).toEqual([typed, value]))
  }
  expect(form).toMatchObject({ phone: '13912345678', price: '12.5', age: '12' })
})

test('an SMS code that comes at once takes the place of typed digits, but a digit typed by mistake doesn\'t change the code', () => {
  // With "1" in the field and "11231" coming in, five digits exceed the length of 4, so the added
  // part is looked for. It may be "1231" at the end or "1123" at the start, and the end is tried
  // first. "12345" after "1234" is just one letter longer, so it counts as a slip and the full
  // field stays. In the message, the digits after '码' win over the earlier 8812.
  for (const [before, typed, length, code] of [
    ['12', '121234', 4, '1234'], ['12', '12123456', 6, '123456'], ['12', '123456', 6, '123456'], ['1', '11231', 4, '1231'],
    ['', '尾号8812的用户，验证码1234，5分钟内有效', 6, '1234'], ['', '1234 56', 6, '123456'],
    ['1234', '12345', 4, '1234'], ['1234', '51234', 4, '1234'], ['123456', '1234-56', 6, '123456'],
  ] as const) expect([typed, createSmsCodeFormatter(length, () => before)(typed)]).toEqual([typed, code])
})

test('the return key closes the keyboard, and doesn\'t send the form', async () => {
  const priceField = await page().findByPlaceholderText('价格')
  priceField.focus()
  fireEvent.compositionStart(priceField)
  fireEvent.input(priceField, { target: { value: '12' } })
  // While the user composes a Chinese word, the return key only confirms the word.
  const pressEnter = (more: object) => fireEvent.keyDown(priceField, { key: 'Enter', ...more })
  // `fireEvent` returns false if a handler has prevented the default. True therefore means that
  // the form has left the key to the keyboard.
  expect([{ isComposing: true, keyCode: 229 }, { keyCode: 229 }].map(pressEnter)).toEqual([true, true])
  expect(form.price).toBe('')
  // Some keyboards of Android compose everything.
  expect(pressEnter({ isComposing: true, keyCode: 13 })).toBe(false)
  // The key also brings the composed text into the form, which was still empty a moment ago.
  expect(form.price).toBe('12')
  expect(document.activeElement).not.toBe(priceField)
})

test('a form is sent by itself when its pictures have uploaded; if one has failed, the user is asked first', async () => {
  let broken = true
  // A promise runs its callback at once, so both names hold the real resolvers before any upload
  // starts.
  let [release, begin] = [() => {}, () => {}]
  const released = new Promise<void>(resolve => (release = resolve))
  const begun = new Promise<void>(resolve => (begin = resolve))
  sandbox.post('/app/oss/upload', async ({ body }) => {
    const { name } = body.get('file')
    // While `broken` is true, b.png fails at once. a.png waits for `begin` and c.png for
    // `release`, so the test can look at the form between the uploads.
    if (name === 'b.png' && broken) throw new Refusal('文件过大')
    await (name === 'c.png' ? released : begun)
    return { ossId: name, url: `/${name}` }
  })
  await tap('提交')
  await waitFor(() => page().getByText('请上传照片'))

  choosePictures(['a.png', 'b.png', 'c.png'])
  await waitFor(() => expect(page().queryByText('请上传照片')).toBeNull())
  await tap('提交')
  await waitFor(() => expect(document.querySelector('.page.top .bottom-bar .van-button--loading')).toBeTruthy())
  // The field is still empty here, but a running upload counts as filled, so the required rule
  // doesn't complain.
  expect(page().queryByText('请上传照片')).toBeNull()
  begin()
  await waitFor(() => expect(ids()).toEqual(['a.png']))
  release()
  await tap('返回查看', dialogs)
  // c.png was the last to end, and then the app asked about b.png. Going back keeps the two
  // pictures that arrived and sends nothing.
  expect(ids()).toEqual(['a.png', 'c.png'])
  expect(sent).not.toHaveBeenCalled()

  broken = false
  await tap(/上传失败/)
  await tap('提交')
  // The second try of b.png succeeds, and its ID returns to the place in which it was chosen,
  // between the other two.
  await waitFor(() => expect(sent).toHaveBeenCalledWith(expect.objectContaining({ photos: 'a.png,b.png,c.png' })))
})

test('an upload that always breaks off is sent again three times by itself, and then only after an outage', async () => {
  let tries = 0
  // Counts each request that reaches the server. The answers get lost afterwards, so the app can't
  // tell that the upload arrived.
  sandbox.post('/app/oss/upload', () => void tries++)
  void loseAnswers('/app/oss/upload', Infinity)
  choosePictures(['a.png'])
  // The first try and three repeats make four.
  await waitFor(() => expect(tries).toBe(4))
  await page().findByText(/上传失败/)
  network.emit('return', false, false)
  // Waiting gives a wrong fifth try time to show up. Without it the check would pass too early.
  await wait(500)
  expect(tries).toBe(4)
  network.emit('return', true, true)
  await waitFor(() => expect(tries).toBe(5))
})

test('after the phone has ended the app, the message that a form wasn\'t sent is gone once the user sends the form again', async () => {
  const time = Date.now()
  // `again` has the title of the page on top and `other` a different one. Sending forgets entries
  // by title, so only `again` may go.
  setStorage('user:1:waitingForms', { again: { title: topPage()!.title, time }, other: { title: '报事报修', time } })
  form.photos = 'a.png'
  await tap('提交')
  await waitFor(() => expect(getStorage('user:1:waitingForms')).toEqual({ other: { title: '报事报修', time } }))
})

test('a user who presses back just as they read that a form wasn\'t sent reads it again at the next start', async () => {
  setStorage('user:1:waitingForms', { lost: { title: '报事报修', time: Date.now() } })
  // The first round presses back, the second taps the button. The second finds the dialog only if
  // back has left the entry in storage, and the empty storage at the end shows that the button
  // removes it.
  for (const close of [pressBack, () => tap('知道了', dialogs)]) {
    const told = tellUnsentForms()
    await dialogs().findByText('报事报修未提交')
    await close()
    await told
  }
  expect(getStorage('user:1:waitingForms')).toEqual({})
})

test('if another user signs in while a form waits for its picture, the form isn\'t sent', async () => {
  let release = () => {}
  const released = new Promise<void>(resolve => (release = resolve))
  sandbox.post('/app/oss/upload', async () => {
    await released
    return { ossId: 'late', url: '/late' }
  })
  sent.mockClear()
  choosePictures(['late.png'])
  await tap('提交')
  // The form must already be waiting when the user changes, or the test would prove nothing. The
  // change sets the progress back, so the end of the upload no longer sends the form.
  await page().findByText('上传中', { selector: '.bottom-bar *' })
  await signIn('13800000002')
  release()
  // The upload has ended by now, and a form sent by mistake gets half a second to show up.
  await wait(500)
  expect(sent).not.toHaveBeenCalled()
  expect(document.querySelector(`[data-page="${path}"]`)).toBeNull()
})

test('a removed picture is deleted from the server only if it is new and not sent yet; one that fails to load isn\'t lost', async () => {
  const deleted: string[] = []
  let broken = true
  sandbox.post('/app/oss/upload', () => ({ ossId: 'new', url: '/new.png' }))
  sandbox.get('/app/oss/listByIds/:ids', ({ params }) => {
    if (broken) throw new Refusal('繁忙')
    return params.ids.split(',').map(ossId => ({ ossId, url: `/${ossId}.png` }))
  })
  sandbox.delete('/app/oss/:id', ({ params }) => {
    // A second request for the same file is refused, as by a server that has already deleted it.
    if (deleted.includes(params.id)) throw new Refusal('文件不存在')
    deleted.push(params.id)
  })
  form.photos = 'old'
  const removeButtons = () => document.querySelectorAll('.page.top .van-uploader__preview-delete')
  await waitFor(() => page().getByText(/加载失败/))
  choosePictures(['x.png'])
  // 'old' couldn't be loaded, yet its ID stays in the value beside the new one.
  await waitFor(() => expect(form.photos).toBe('old,new'))
  broken = false
  await tap(/加载失败/)
  await waitFor(() => expect(document.querySelector('.page.top img[src="/old.png"]')).toBeTruthy())
  // The server deletes the file but its answer is lost, so the picture stays at first. The second
  // tap is told that the file doesn't exist, and this must count as deleted.
  void loseAnswers('/app/oss/new', 1)
  fireEvent.click(removeButtons()[1])
  await dialogs().findByText('网络异常，请检查网络')
  fireEvent.click(removeButtons()[1])
  await waitFor(() => expect(form.photos).toBe('old'))
  fireEvent.click(removeButtons()[0])
  await waitFor(() => expect(form.photos).toBe(''))
  // 'old' came with the form, so removing it only changes the value and sends no request to delete
  // it.
  expect(deleted).toEqual(['new'])

  choosePictures(['y.png'])
  await waitFor(() => expect(form.photos).toBe('new'))
  await tap('提交')
  await waitFor(() => expect(sent).toHaveBeenCalledWith(expect.objectContaining({ photos: 'new' })))
  fireEvent.click(removeButtons()[0])
  await waitFor(() => expect(form.photos).toBe(''))
  expect(deleted).toEqual(['new'])
})

async function record() {
  // Only the interval and the clock of `performance` are faked. `setTimeout` stays real, so waits
  // that use it still end.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] })
  recorder.replace({ start: async () => ({ stop: async () => new File(['voice'], 'voice.mp3'), cancel: () => {} }) })
  URL.createObjectURL = () => 'blob:voice'
  URL.revokeObjectURL = () => {}
  fireEvent.click(page().getByLabelText('录音'))
  await waitFor(() => page().getByText('00:00:00'))
  // Three seconds pass at once, which the voice message later shows as 00:00:03.
  vi.advanceTimersByTime(3000)
  await tap('结束录音')
}

test('if the upload of a voice message fails, the app asks until the user has answered, but doesn\'t ask another user', async () => {
  let broken = true
  sandbox.post('/app/oss/upload', () => {
    if (broken) throw new Refusal('繁忙')
    return { ossId: 'voice', url: '/voice' }
  })
  await record()
  await dialogs().findByText('上传录音失败')
  // Closing the dialog from outside is no answer, so the same question has to come back.
  dismissDialogs()
  await dialogs().findByText('上传录音失败')
  expect(form.voice).toBe('')
  broken = false
  await tap('重新上传', dialogs)
  await waitFor(() => expect(form.voice).toBe('voice'))
  expect(document.querySelector('.page.top .voice')!.textContent).toBe('00:00:03')

  // Emptying the value from outside must also take the recorded message off the page, which leaves
  // room for a second recording.
  form.voice = ''
  await waitFor(() => expect(document.querySelector('.page.top .voice')).toBeNull())
  broken = true
  await record()
  await dialogs().findByText('上传录音失败')
  await signIn('13800000002')
  expect(dialogs().queryByText('上传录音失败')).toBeNull()
})

test('a form isn\'t sent without its voice message if the user has left the page, and the upload fails then', async () => {
  let failUpload = () => {}
  const hasFailed = new Promise<void>(resolve => (failUpload = resolve))
  let broken = true
  sandbox.post('/app/oss/upload', async ({ body }) => {
    // The picture arrives at once, so the required field is filled and only the voice message
    // holds up the form.
    if (body.get('file').name === 'a.png') return { ossId: 'a', url: '/a.png' }
    await hasFailed
    if (broken) throw new Refusal('繁忙')
    return { ossId: 'voice', url: '/voice' }
  })
  sent.mockClear()
  // Home is opened first so that `back` has a page to return to.
  await relaunch('/pages/home/home')
  await push(`/${path}`)
  choosePictures(['a.png'])
  await waitFor(() => expect(form.photos).toBe('a'))
  await record()
  await tap('提交')
  await page().findByText('上传中', { selector: '.bottom-bar *' })
  // The user leaves while the form waits, and the upload fails after that. The question must still
  // reach them on the other page.
  await back()
  failUpload()
  await dialogs().findByText('上传录音失败')
  broken = false
  // `hasFailed` is already resolved, so the new try is answered without a wait.
  await tap('重新上传', dialogs)
  await waitFor(() => expect(sent).toHaveBeenCalledWith(expect.objectContaining({ voice: 'voice' })))
  // One call proves that the form wasn't sent without the voice message first and then a second
  // time with it.
  expect(sent).toHaveBeenCalledTimes(1)
})
