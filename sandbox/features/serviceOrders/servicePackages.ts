/*
 * Holds the prepaid cards that the sandbox sells and answers requests for their categories, lists
 * and details. The rows of `offers` are turned into categories and packages once, when the module
 * loads, so all worlds share them. Ids come from positions in these lists. Names and quantities of
 * the included services are stored with a package, while their prices and pictures are looked up
 * in the world's catalogue for each request.
 */
import type { PackageCategory, ServicePackage, ServicePackageItem } from '../../../src/features/serviceOrders/api/servicePackage.ts'
import { photoOf } from '../../ground/pictures.ts'
import { catalogueOf } from '../../ground/services.ts'
import { FullAnswer, Refusal, type Sandbox } from '../../http.ts'
import type { World } from '../../world.ts'
import { favoritesOf } from '../catalogue/favorites.ts'

/**
 * In `items`, a full-width comma separates the services, and a space separates a name from its
 * quantity. The name must equal a service title, because `serviceOfItem` finds the service by it.
 */
const offers: [category: string, name: string, icon: string, price: number, oldPrice: number | undefined, tag: string, items: string][] = [
  ['家政保洁', '安心保洁季卡', 'broom', 599, 768, '热销', '日常保洁 6，双面擦玻璃 1'],
  ['家政保洁', '全屋焕新卡', 'sparkle', 498, 588, '', '全屋深度保洁 1，厨房深度保洁 1'],
  ['家政保洁', '整理收纳体验卡', 'dresser', 239, undefined, '新品', '衣橱整理 1'],
  ['家电清洗', '清凉一夏卡', 'fan', 268, 356, '限时', '挂机空调清洗 3'],
  ['家电清洗', '厨电去油卡', 'blue/cooking-pot', 329, 408, '', '油烟机深度清洗 1，灶具清洗 2'],
  ['长者关怀', '陪诊安心卡', 'stethoscope', 398, 480, '专人陪护', '半天陪诊 2'],
  ['长者关怀', '助浴暖心卡', 'bathtub', 588, undefined, '', '老人助浴 4，理发修脚 1'],
]

/**
 * The set keeps each category once, in order of first appearance, so the ids run from 1 to 3. The
 * category added at the end gets 4 and has no packages, which gives the app an empty list to show.
 */
export const packageCategories = [...new Set(offers.map(([category]) => category)), '宠物'].map((name, index): PackageCategory =>
  ({ id: String(index + 1), name }))

const useDesc = `<ol><li>购买后在“我的卡券”里预约，每次预约扣减对应服务一次。</li><li>上门前 24 小时可免费改约或退回次数。</li>
<li>一次都没有用过的卡券可以全额退款，过期自动退。</li></ol><p>服务不满意，24 小时内联系客服，免费返工。</p>`

/**
 * A package's id is its position plus 1, and `exchangeCodes` refers to these ids, so new rows
 * belong at the end. `virtualSales` multiplies before it takes the remainder: index 5 gives 265 %
 * 217 = 48, and so 134.
 */
export const servicePackages = offers.map(([category, packageName, icon, price, oldPrice, tag, items], index) => ({
  id: String(index + 1),
  categoryId: packageCategories.find(({ name }) => name === category)!.id,
  packageName,
  coverImage: photoOf(icon, '400x400', `card${index}`),
  carouselImages: [icon, 'house-simple', 'handshake'].map(name => photoOf(name, '750x500', `card${index}`)).join(),
  tag,
  price,
  oldPrice,
  soldCount: 0,
  virtualSales: 86 + index * 53 % 217,
  validityDays: 180,
  dailyUserLimit: 5,
  useDesc,
  packageDesc: `<p>${packageName}由持证上岗的服务人员上门，工具和常用耗材自带。</p>`,
  enterpriseId: 'ww0000sandbox',
  customerServiceLink: 'https://work.weixin.qq.com/kfid/sandbox',
  servicePackageItemList: items.split('，').map((item, itemIndex) => {
    // For the first package, "日常保洁 6" becomes that name with quantity 6 and id "11", and its
    // second item gets id "12".
    const [name, quantity] = item.split(' ')
    return { id: `${index + 1}${itemIndex + 1}`, name, quantity: Number(quantity) }
  }),
}) satisfies ServicePackage & { categoryId: unknown })

/** The values are ids of packages. */
export const exchangeCodes = new Map([
  ['CLEAN20268', '1'], ['COOL2026AC', '4'], ['CARE5201CN', '6'], ['GIFT8888HZ', '3'], ['HOME2027OK', '2'],
])

/** A prepaid card always pays for the first of the service's `charges`. */
export const serviceOfItem = (world: World, { name }: Pick<ServicePackageItem, 'name'>) =>
  catalogueOf(world).services.find(({ title }) => title === name)

export function cardPackages({ world, get }: Sandbox) {
  get('/app/biz/benefit/servicePackageCategory/listEnable', () => packageCategories)
  get('/app/biz/benefit/servicePackage/listByCategoryId', ({ query }) =>
    new FullAnswer({ rows: servicePackages.filter(({ categoryId }) => categoryId === query.categoryId) }))
  // Visitors who aren't signed in can open a package too, and `favorite` is then false unless a
  // stored favorite has no user.
  get('/app/biz/benefit/servicePackage/infoAndItem/:id', ({ params, visitor }): ServicePackage => {
    const found = servicePackages.find(({ id }) => id === params.id)
    if (!found) throw new Refusal('卡券不存在或已下架')
    return {
      ...found,
      favorite: favoritesOf(world).some(({ userId, packageId }) => userId === visitor?.userId && packageId === found.id),
      servicePackageItemList: found.servicePackageItemList.map((item) => {
        // The fallbacks keep the request working if the catalogue has no such service or the
        // service has no charges. The item then lacks its `spec` and picture.
        const { charges, serviceSources } = serviceOfItem(world, item) ?? {}
        const [charge] = charges ?? []
        return { ...item, spec: charge?.chargesKey, price: Number(charge?.chargesValue), serviceImage: serviceSources?.[0].fileUrl }
      }),
    }
  })
}
