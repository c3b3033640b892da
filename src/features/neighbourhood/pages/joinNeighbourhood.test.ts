import { fireEvent, waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { push, topPage } from '@/platform/pages'
import { store } from '@/store'
import { dialogs, openApp, page, signIn, tap } from '../../../../test/app'

test('a resident belongs to one neighbourhood, and must leave it before they can join another one', async () => {
  await openApp()
  await signIn()
  await push('/pagesneighborhood/selectNeighborhood/list')
  await waitFor(() => expect(page().getAllByText('江畔云庭（当前）')).toHaveLength(2))
  await waitFor(() => page().getByText('杭州市滨江区'))
  await tap('听澜雅苑')
  await waitFor(() => dialogs().getByText('请先移除绑定社区'))

  await tap('编辑')
  fireEvent.click(page().getByLabelText('退出江畔云庭'))
  await waitFor(() => expect(page().queryByText('已加入社区')).toBeNull())
  expect(store.neighborhood).toEqual({})
  await tap('当前市区')
  await tap('西湖区')
  await tap('确认')
  await tap('翠湖新邨')
  await waitFor(() => dialogs().getByText('是否确认绑定社区'))
  await tap('确定', dialogs)
  await waitFor(() => expect(page().getAllByText('翠湖新邨（当前）')).toHaveLength(2))
  fireEvent.click(page().getAllByText('翠湖新邨（当前）')[0])
  await waitFor(() => expect(topPage()!.path).toBe('pages/home/home'))
  expect(store.neighborhood).toMatchObject({ id: '104', communityName: '翠湖新邨' })
})
