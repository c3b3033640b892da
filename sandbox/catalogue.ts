/*
 * Answers the app's two menu calls: one with a fixed set of home service groups, the other with an
 * empty list.
 */
import type { ServiceMenu } from '../src/api/service.ts'
import type { Sandbox } from './http.ts'

const groups = { 家政保洁: 'broom', 家电清洗: 'wind-face', 家电维修: 'hammer-and-wrench', 洗衣洗鞋: 't-shirt', 搬家拉货: 'delivery-truck' }

export function catalogue({ get }: Sandbox) {
  // Ids follow the order of `groups`: 家政保洁 gets '1', 搬家拉货 gets '5'. Moving an entry changes its
  // id.
  const menus = Object.entries(groups).map(([menuName, icon], index): ServiceMenu => ({
    id: String(index + 1), parentId: '0', menuName, menuRoute: '', menuType: '1', iconUrl: `/cdn/icon/${icon}.png`, enabled: 'Y',
  }))

  get('/app/service/queryServiceMenuList', () => menus)
  get('/myAppMenuList', () => [])
}
