/*
 * Sends one id through the message, upload and address calls and compares what comes back to the
 * sandbox. The id is above 2^53, so a plain JSON.parse would already change its last digits. The
 * handlers collect what they receive in `sent`, in the order of the awaited calls.
 */
import { beforeAll, expect, test } from 'vitest'
import { listUserMessage, readMessage } from '@/features/account/api/messages'
import { store } from '@/store'
import { tokenOf } from '~/sandbox/world'
import { sandbox } from '~/test/sandbox'
import { updateUserAddressManage } from './address'
import { deleteOss, uploadToOss } from './oss'

const id = '1900000000000000456'
/** The id becomes a number only in the finished JSON, because JavaScript would round it. */
const answer = (fields: object) => () =>
  new Response(sandbox.toJson({ code: 200, ...fields }, '').replaceAll(`"${id}"`, id), { headers: { 'Content-Type': 'application/json' } })

beforeAll(() => store.SET_token(tokenOf('13800000001')))

test('if the server sends an id as a long number, the app sends it back with all its digits', async () => {
  const sent: unknown[] = []
  // Serves both the read and the delete route, as both name the id `:id` in their address.
  const storeSentId = ({ params }: { params: Record<string, string> }) => void sent.push(params.id)
  sandbox.get('/app/userMessage/list', answer({ rows: [{ id, readStatus: '0' }] }))
  sandbox.post('/app/userMessage/read/:id', storeSentId)
  sandbox.post('/app/oss/upload', answer({ data: { ossId: id, url: 'a.png' } }))
  sandbox.delete('/app/oss/:id', storeSentId)
  sandbox.get('/app/userAddressManage/:id', answer({ data: { id, userId: id, address: '江晖路8号' } }))
  sandbox.put('/app/userAddressManage', ({ sent: address }) => void sent.push(address))

  const { rows: [message] } = await listUserMessage({ readStatus: '0', pageNum: 1, pageSize: 10 })
  await readMessage(message.id)
  await deleteOss((await uploadToOss(new File(['picture'], 'a.png'))).ossId)
  await updateUserAddressManage({ id, address: '江晖路9号' })
  // The caller passed no `userId`, so its presence here shows that the loaded record was merged in
  // before the PUT.
  expect(sent).toEqual([id, id, { id, userId: id, address: '江晖路9号' }])
})
