/*
 * Checks who may see the property services and where their entries lead. The tests change the
 * server's allowed pages or its menu catalogue first, because the app reads these when it opens or
 * signs in.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { topPage } from '@/platform/pages'
import { fetchNavigationConfig } from '@/services/session/pageAccess'
import { catalogueOf } from '~/sandbox/ground/services'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'
import { sandbox } from '~/test/sandbox'

test('guests see the property services too, if the server allows it', async () => {
  sandbox.get('/app/navigation/config', () => ({ loginWhiteList: ['/pagesSub/home/property'] }))
  await openApp()
  // The list of allowed pages has to be there before a guest opens the property page.
  await fetchNavigationConfig()
  await openApp('/pagesSub/home/property')
  await page().findByText('物业报修')
})

test('an entry opens its page, or a list of services if it has no page; an entry that is closed shows a message', async () => {
  const { menus } = catalogueOf(sandbox.world)
  const entry = menus.find(({ menuName }) => menuName === '物业报修')!
  // Both copies are based on a real entry. 保洁 keeps its parent but has no route, and 别处的入口 has
  // another parent, so the page must not list it.
  menus.push({ ...entry, id: '7', menuName: '保洁', menuRoute: '' }, { ...entry, id: '8', menuName: '别处的入口', parentId: '1' })
  await openApp()
  await signIn()

  await openApp('/pagesSub/home/property')
  await tap('快递代寄')
  await waitFor(() => dialogs().getByText('该服务暂未开放'))
  await waitFor(() => page().getByText('小区公告', { selector: 'h2' }))
  expect(page().queryByText('别处的入口')).toBeNull()
  await tap('保洁')
  // Without a route, the entry's id and name go to the general service list as its query.
  await waitFor(() => expect(topPage()).toMatchObject({
    path: 'pagesSub/service/service-list/service-list', query: { menuId: '7', menuName: '保洁' },
  }))

  await openApp('/pagesSub/home/property')
  await tap('便民资讯') // its route comes without a leading "/"
  await waitFor(() => expect(topPage()!.path).toBe('pagespropertyServices/convenience-consulting/convenience-consulting'))
})
