import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { toast } from '@/platform/dialogs'
import { Refusal } from '../../sandbox/http'
import { hearToasts } from '../../test/app'
import { sandbox } from '../../test/sandbox'
import { request, requestList } from './request'

test('who reads that something is done reads of a list that doesn\'t come only then, and of a refused change at once', async () => {
  const refuse = (text: string) => () => {
    throw new Refusal(text)
  }
  sandbox.get('/test/list', refuse('列表暂时不可用'))
  sandbox.post('/test/change', refuse('余额不足'))
  const said = hearToasts()
  toast('转赠成功')
  await requestList({ url: '/test/list' }).catch(() => {})
  expect(said).toEqual(['转赠成功'])
  await waitFor(() => expect(said).toEqual(['转赠成功', '列表暂时不可用']))
  await request({ url: '/test/change', method: 'post' }).catch(() => {})
  expect(said.at(-1)).toBe('余额不足')
})
