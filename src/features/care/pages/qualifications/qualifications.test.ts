import { expect, test } from 'vitest'
import { listToReview, qualifications } from '@/features/care/qualifications'
import { dialogs, openApp, page, signIn, tap } from '../../../../../test/app'

test('a decision that comes too late is told, and changes nothing', async () => {
  await openApp()
  await signIn('13800000005')
  qualifications.seed()
  await openApp('/pagesSub/store/certificationApplication/detail?id=1')
  await tap('通过')
  qualifications.update('1', { status: 'rejected', reason: '证书已过期' })
  await tap('确定')
  await dialogs().findByText('该申请已无需审核')
  await page().findByDisplayValue('证书已过期')
  expect(qualifications.find('1')?.status).toBe('rejected')
})

test('nobody decides about themselves, and nobody decides whom the service has not asked to', async () => {
  const { name, phone, propertyName, category, title, level, idNumber } = qualifications.all()[0]
  const { id } = qualifications.add({ name, phone, propertyName, category, title, level, idNumber })
  const idsToReview = async () => (await listToReview()).map(({ id }) => id)
  expect(await idsToReview()).not.toContain(id)
  await signIn('13800000001')
  expect(await idsToReview()).not.toContain(id)
})
