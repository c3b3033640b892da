/** The catering platform's page that opens when a user scans the code on a canteen's table. */
import { iconOf } from '../ground/pictures.ts'
import type { Sandbox } from '../http.ts'
import { settings } from '../settings.ts'
import { errorCard, escapeHtml, headerCard, readToken, sendPage } from './webPage.ts'

const dishes: [name: string, icon: string, price: number][] = [
  ['东坡肉套餐', 'fork-knife', 32],
  ['虾仁炒面', 'bowl-food', 22],
  ['时蔬豆腐煲', 'cooking-pot', 18],
  ['手工小笼', 'bowl-steam', 15],
]

export function tables({ world, site }: Sandbox) {
  site('/tables', (_request, response, { searchParams }) => {
    const token = readToken(searchParams.get('token') ?? '', settings.VITE_PARTNER_KEY, settings.VITE_PARTNER_IV)
    // Without a valid token this looks for the phone "undefined", finds nobody, and the page
    // starts with the error card. The dishes follow in both cases.
    const user = world.userOfPhone(String(token?.phone))
    // `params` is itself an encoded query inside the query: `params=tableNo%3D12` gives the table
    // "12". Without a number, the header says that no table is chosen.
    const table = new URLSearchParams(searchParams.get('params') ?? '').get('tableNo')
    const head = user ? headerCard(`${table ?? '未选'}桌`, `${user.nickName}，请点餐`) : errorCard('登录信息无效或已过期，请重新扫码')
    sendPage(response, '扫码点餐', head + dishes.map(([name, icon, price]) =>
      `<section class="card row"><img src="${iconOf(icon)}" alt="">
      <div><strong>${escapeHtml(name)}</strong><br><span class="price">¥${price}</span></div></section>`).join(''))
  })
}
