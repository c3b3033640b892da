/*
 * Checks who may review qualifications, and what happens if two decisions collide. The tests share
 * one app and its storage, and each signs in the user it needs or goes on as the manager from
 * `beforeAll`.
 */
import { beforeAll, expect, test } from 'vitest'
import { listToReview, qualifications } from '@/features/care/qualifications'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'

/**
 * The record belongs to whoever is signed in, because `add` takes `userId` from the store and not
 * from the phone number in this form.
 */
const apply = () => qualifications.add({
  name: '沈阿姨', phone: '13800000006', propertyName: '滨江物业服务中心', category: '育儿', title: '育婴师', level: '高级工', idNumber: '3301**********001X',
})

beforeAll(async () => {
  await openApp()
  await signIn('13800000005')
})

test('if an application was decided meanwhile, a manager\'s decision changes nothing, and the manager sees why', async () => {
  await signIn('13800000006')
  const { id } = apply()
  await signIn('13800000005')
  await openApp(`/pagesSub/store/certificationApplication/detail?id=${id}`)
  await tap('通过')
  // Plays a second decision that arrives between opening the dialog and confirming it.
  qualifications.update(id, { status: 'rejected', reason: '证书已过期' })
  await tap('确定')
  await dialogs().findByText('该申请已无需审核')
  await page().findByDisplayValue('证书已过期')
  expect(qualifications.listAll()).toMatchObject([{ id, status: 'rejected' }])
})

test('managers can\'t review their own applications, and residents can\'t review any', async () => {
  const { id } = apply()
  const idsToReview = async () => (await listToReview()).map(({ id }) => id)
  expect(await idsToReview()).not.toContain(id)
  await signIn('13800000001')
  expect(await idsToReview()).not.toContain(id)
})
