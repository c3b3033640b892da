/*
 * Runs uploads against the sandbox and checks both the results and the kinds of failure. A
 * cancelled call passes without a toast, an unanswered one can be sent again, and a refusal
 * carries the server's text. The token is set first, since `postFile` puts it in the headers.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { appEvents } from '@/platform/appEvents'
import { store } from '@/store'
import { FullAnswer, Refusal } from '~/sandbox/http'
import { tokenOf } from '~/sandbox/world'
import { loseAnswers, sandbox, turnAwayNext } from '~/test/sandbox'
import { deleteOss, listOssByIds, uploadToOss } from './oss'
import { isCancelledCall, isUnanswered } from './failures'

beforeAll(() => store.SET_token(tokenOf('13800000001')))

const picture = (name: string) => new File(['picture'], name, { type: 'image/png' })

test('uploaded files can be found by their ids, and deleted', async () => {
  const one = await uploadToOss(picture('一.png'))
  const two = await uploadToOss(picture('二.png'))
  expect(await (await fetch(one.url)).text()).toBe('picture')
  const files = await listOssByIds(`${one.ossId},${two.ossId}`)
  // Both sides are sorted, so the order of the answer doesn't matter.
  expect(files.map(({ ossId }) => ossId).toSorted()).toEqual([one.ossId, two.ossId].toSorted())
  await deleteOss(one.ossId)
  expect(await listOssByIds(one.ossId)).toEqual([])
})

test('if the connection is lost, the upload fails with a message that the user understands', async () => {
  loseAnswers('/oss/upload', 1)
  await expect(uploadToOss(picture('a.png'), { showFailToast: false })).rejects.toMatchObject({ msg: '上传文件失败，请检查网络' })
})

test('if the session has expired, an upload asks the user to sign in again', async () => {
  const asked = vi.fn(() => true)
  const stop = appEvents.on('sessionExpired', asked)
  sandbox.post('/app/oss/upload', () => {
    throw new Refusal('登录状态已过期', 401)
  })
  // `postFile` turns the code 401 into a cancelled call, which `uploadToOss` passes on before it
  // would show its toast.
  await expect(uploadToOss(picture('a.png'))).rejects.toSatisfy(isCancelledCall)
  expect(asked).toHaveBeenCalledOnce()
  stop()
})

// The text '200' succeeds because the code is compared as a number. The `catch` below turns a
// failure into its message, so one comparison covers both outcomes.
test.each([
  [{ code: '200', data: { url: 'u', ossId: 7 } }, { url: 'u', ossId: '7' }],
  [{ code: 500, msg: '文件过大' }, '文件过大'],
  [{ code: 500, msg: '' }, '上传失败'],
  [{ code: 200, data: null }, '上传响应格式错误'],
])('the app understands the answer %j to an upload', async (answer, expected) => {
  sandbox.post('/app/oss/upload', () => new FullAnswer(answer))
  expect(await uploadToOss(picture('a.png')).catch(error => error.message)).toEqual(expected)
})

// All three fail with the same text. Only 413 skips the loss branch in `readResult`, because the
// same file would be too large again.
test.each([[200, true], [502, true], [413, false]])(
  'if a proxy answers an upload with its own page and the status %i, the file can be sent again by itself: %s', async (status, isSentAgain) => {
    turnAwayNext('/app/oss/upload', status)
    const failure = await uploadToOss(picture('a.png')).catch(error => error)
    expect([failure.message, isUnanswered(failure)]).toEqual(['上传响应格式错误', isSentAgain])
  },
)
