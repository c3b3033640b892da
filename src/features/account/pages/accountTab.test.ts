import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { topPage } from '@/platform/pages'
import { openApp, page, signIn, tap } from '../../../../test/app'
import { sandbox } from '../../../../test/sandbox'

const entries: [entry: { menuName: string, [field: string]: unknown }, path: string, query?: object][] = [
  [{ menuName: '全部服务', menuRoute: '/pages/home/service', types: null }, 'pages/home/service'],
  [{ menuName: '待服务的订单', menuRoute: '', types: 2 }, 'pages/car/order', { types: '2' }],
  [{ menuName: '回到首页', menuRoute: 'pages/home/home' }, 'pages/home/home'],
  [{ menuName: '服务协议', menuRoute: '/pages/login/harmonyPrivacy' }, 'pagesSub/login/harmonyPrivacy'],
]

test('each entry of the service\'s menu leads where it says', async () => {
  sandbox.get('/myAppMenuList', () => [
    { id: '1', parentId: '0', menuName: '更多' }, ...entries.map(([entry], index) => ({ id: `1${index}`, parentId: '1', menuType: '1', ...entry })),
  ])
  await openApp()
  await signIn()
  for (const [{ menuName }, path, query = {}] of entries) {
    await openApp('/pages/mime/mime')
    await tap(menuName)
    await waitFor(() => expect(topPage()).toMatchObject({ path, query }))
  }
})

test('a figure that the service hasn\'t told isn\'t shown as none', async () => {
  sandbox.get('/app/user/balance/query', () => new Promise(() => {}))
  await openApp('/pages/mime/mime')
  await waitFor(() => expect(page().getByText(/^我的积分/).textContent).toMatch(/^\d+我的积分/))
  expect(page().getByText(/^可用余额/).textContent).toBe('--可用余额(元)')
})
