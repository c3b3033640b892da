/*
 * Turns one table of offers into the categories and packages that three read-only calls hand out.
 * The categories come from the first column of the table, and each package then looks up the id of
 * its category, so the categories have to be built first. Both lists are built once, when the
 * module loads, and are the same for every sandbox.
 */
import type { PackageCategory, ServicePackage } from '../../src/api/servicePackage.ts'
import { Body, Refusal, type Sandbox } from '../http.ts'

/** `items` are "name quantity" pairs. */
const offers: [category: string, name: string, icon: string, price: number, oldPrice: number | undefined, tag: string, items: string][] = [
  ['家政保洁', '安心保洁季卡', 'broom', 599, 768, '热销', '日常保洁 6，双面擦玻璃 1'],
  ['家政保洁', '全屋焕新卡', 'sparkles', 498, 588, '', '全屋深度保洁 1，厨房深度保洁 1'],
  ['家政保洁', '整理收纳体验卡', 'basket', 239, undefined, '新品', '衣橱整理 1'],
  ['家电清洗', '清凉一夏卡', 'wind-face', 268, 356, '限时', '挂机空调清洗 3'],
  ['家电清洗', '厨电去油卡', 'cooking', 329, 408, '', '油烟机深度清洗 1，灶具清洗 2'],
  ['长者关怀', '陪诊安心卡', 'stethoscope', 398, 480, '专人陪护', '半天陪诊 2'],
  ['长者关怀', '助浴暖心卡', 'bathtub', 588, undefined, '', '老人助浴 4，理发修脚 1'],
]

/**
 * The set keeps the order of first appearance, which gives 家政保洁 the id 1 and 长者关怀 the id 3. 宠物 has
 * no offers and shows an empty category.
 */
export const packageCategories = [...new Set(offers.map(([category]) => category)), '宠物'].map((name, index): PackageCategory =>
  ({ id: String(index + 1), name }))

/**
 * Ids follow the order of the offers, and `exchangeCodes` points to them. New offers belong at the
 * end.
 */
export const servicePackages = offers.map(([category, packageName, icon, price, oldPrice, tag, items], index) => ({
  id: String(index + 1),
  categoryId: packageCategories.find(({ name }) => name === category)!.id,
  packageName,
  coverImage: `/cdn/photo/${icon}.jpg?seed=card${index}&size=400x400`,
  tag,
  price,
  oldPrice,
  servicePackageItemList: items.split('，').map((item, place) => {
    // The name must not contain a space, because the second part is read as the quantity. '灶具清洗 2'
    // in package 5 becomes item '52' with quantity 2.
    const [name, quantity] = item.split(' ')
    return { id: `${index + 1}${place + 1}`, name, quantity: Number(quantity) }
  }),
}) satisfies ServicePackage & { categoryId: unknown })

/** Printed on gift cards, each for one card of the package. */
export const exchangeCodes = new Map([['CLEAN20268', '1'], ['COOL2026AC', '4'], ['CARE5201CN', '6'], ['GIFT8888HZ', '3'], ['HOME2027OK', '2']])

export function cardPackages({ get }: Sandbox) {
  get('/app/biz/benefit/servicePackageCategory/listEnable', () => packageCategories)
  get('/app/biz/benefit/servicePackage/listByCategoryId', ({ query }) =>
    new Body({ rows: servicePackages.filter(({ categoryId }) => categoryId === query.categoryId) }))
  get('/app/biz/benefit/servicePackage/infoAndItem/:id', ({ params }) => {
    const found = servicePackages.find(({ id }) => id === params.id)
    if (!found) throw new Refusal('卡券不存在或已下架')
    return found
  })
}
