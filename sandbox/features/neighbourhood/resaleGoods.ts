/*
 * Serves the second-hand market, where neighbours publish, find, edit and sell goods. Goods carry
 * two separate states: `approvalStatus` for the review and `goodsStatus` for the sale. Publishing
 * and editing both pass the input through `readGoods` and then `startReview`, which keeps the
 * goods off the public list until a timer calls `approveGoods`. Handlers work on one shared array
 * and change its objects in place, while readers get copies with image addresses added.
 */
import type { GoodsCategory, ResaleGoods } from '../../../src/features/neighbourhood/api/resaleGoods.ts'
import { isMobilePhone } from '../../../src/utils/phoneNumber.ts'
import { iconOf, addPhotos } from '../../ground/pictures.ts'
import { pageOfUserRecords, pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { sendMessage } from '../../ground/messages.ts'
import { addResidentMenus } from '../../ground/mine.ts'
import { fileUrlsOf, fileIdsIn } from '../../ground/oss.ts'
import { findOrRefuse, nextId } from '../../ground/records.ts'

type Goods = ResaleGoods & { id: string, userId: string }

/**
 * Ids are positions in this literal, counted from 1, so the category numbers in `offers` and in
 * the goods below depend on its order.
 */
const categories = Object.entries({
  数码家电: 'laptop', 家具家居: 'couch', 母婴玩具: 'lego-smiley', 图书文具: 'books',
  服饰鞋包: 'handbag', 运动户外: 'tent', 厨房用品: 'cooking-pot', 花草宠物: 'potted-plant',
}).map(([categoryName, icon], index): GoodsCategory => ({ id: String(index + 1), categoryName, coverImageUrl: iconOf(icon) }))

const neighbours = [
  ['2', '陈先生', '13800000002'], ['8', '李明', '13800000008'], ['n1', '李阿姨', '13900000021'], ['n2', '小张', '13900000022'],
  ['n6', '小满妈妈', '13900000023'], ['n4', '陈伯', '13900000024'],
]

type Offer = [category: number, title: string, price: number, tags: string, icons: string, description: string]

const offers: Offer[] = [
  [3, '儿童自行车 16 寸，送辅助轮', 120, '九成新,可小刀', 'bicycle,lego-smiley', '孩子长高了骑不了，刹车和链条都刚保养过。\n3 幢楼下可以试骑。'],
  [1, '投影仪，卧室看电影很合适', 680, '功能完好,含支架,自提', 'television-simple,game-controller,laptop', '买来只用过一个冬天，1080P，自动对焦，遥控器和电源都在。'],
  [2, '北欧风单人沙发', 260, '自提', 'couch', '换了大沙发，这只放不下了。布套可拆洗，没有破损。'],
  [4, '小学一到三年级课外书一箱', 45, '打包出,不单卖', 'books', '四十多本，有注音版《西游记》和几套科普绘本，个别封面有折痕。'],
  [6, '羽毛球拍一对', 88, '送一筒球', 'racquet', '入门碳素拍，手胶新换。'],
  [7, '铸铁锅 24 厘米', 150, '几乎全新', 'cooking-pot,fire', '朋友送的，家里用电磁炉，只开过一次锅。'],
  [8, '龟背竹，带盆', 30, '好养,自提', 'potted-plant', '一米二高，叶子油亮，放客厅朝北也能活。'],
  [5, '通勤双肩包', 60, '', 'backpack', '能放 15 寸电脑，防泼水。'],
  [3, '婴儿安全座椅，0 到 4 岁', 320, '无事故,可拆洗,含说明书', 'baby-carriage,car-profile', '正反向都能装，接口是通用的。家里老二也用不上了，希望找到下一个宝宝。'],
  [1, '蓝牙耳机', 99, '全新未拆', 'headphones', '年会抽中的，自己已经有了。'],
  [6, '三人帐篷和防潮垫', 180, '用过两次', 'tent', '自动速开，收纳袋完好，带地钉和风绳。'],
  [2, '实木书桌 1.2 米', 350, '可帮忙搬下楼,有使用痕迹', 'desk,books', '桌面有一处浅划痕，抽屉顺滑，适合孩子写作业。'],
  [4, '电子琴 61 键', 400, '含琴架,含琴凳', 'piano-keys,books', '学了半年改学画画了，键都好的，教材一起送。'],
  [7, '紫砂壶', 0, '免费送', 'coffee', '搬家整理出来的，喜欢喝茶的邻居拿去用。'],
  [8, '小鱼缸，含过滤和灯', 75, '自提', 'fish', '三十厘米，养过红绿灯鱼，已经洗干净。'],
  [1, '旧相机，适合学摄影', 560, '快门不到一万次,送存储卡', 'camera', '成像正常，镜头没有霉点，电池两块。'],
  [5, '女款羽绒服 M 码', 135, '干洗过', 'hoodie', '只穿过一季，版型偏大。'],
  [6, '轮滑鞋 35 到 38 码', 70, '送护具', 'sneaker-move', '可调码数，轮子磨损很少。'],
  [3, '积木两大盒', 50, '已消毒', 'puzzle-piece', '颗粒齐全，拼过的城堡图纸也在。'],
  [2, '落地镜', 40, '', 'user-focus', '全身镜，底座稳。'],
  [4, '天文望远镜', 299, '含三脚架,入门级', 'binoculars', '在江边看过月亮环形山，很清楚。城里光污染重，用得少了。'],
  [1, '打印机，能扫描复印', 210, '送一套墨盒,可上门演示', 'printer', '孩子上网课时买的，连手机就能打。'],
  [8, '空花盆十来个', 0, '免费送', 'plant', '大小都有，放在 5 幢架空层，自取就行。'],
  [7, '保温饭盒三层', 25, '全新', 'bowl-steam', '买重了，没用过。'],
]

export const goodsOf = perWorld((world) => {
  const name = (category: number) => categories[category - 1].categoryName
  const goods = (
    id: number, [category, title, price, goodsTags, icons, description]: Offer, [userId, contactPerson, contactPhone]: string[],
    more: Partial<Goods> = {},
  ): Goods => ({
    id: String(id), userId, contactPerson, contactPhone, title, price, goodsTags, description, remark: '', neighborhoodId: '101',
    categoryId: String(category), categoryName: name(category), goodsStatus: '0', approvalStatus: '1',
    goodsImages: addPhotos(world, ...icons.split(',')), ...more,
  })
  // This user holds goods in each state: on sale, under review, refused with a reason, and sold.
  // The one under review gets no timer here, as only `startReview` sets one.
  const me = ['1', '王晓梅', '13800000001']
  // Ids fall from top to bottom, as newer goods stand in front; the offers take 60 down to 37.
  // Multiplying the index by 5 modulo six sellers walks them as 0, 5, 4, 3, 2, 1, so adjacent
  // offers have different sellers. The last goods belong to neighbourhood 102 and so stay out of
  // the list for 101.
  return [
    goods(104, [7, '空气炸锅 4 升', 90, '九成新', 'oven', '换了更大的，这只一直很好用。'], me),
    goods(103, [3, '宝宝餐椅', 65, '可折叠,已消毒', 'chair', '五点安全带，餐盘可拆下来洗。'], me, { approvalStatus: '0' }),
    goods(102, [8, '自家鸡蛋，每天现捡', 30, '', 'egg', '老家亲戚养的土鸡。'], me, { approvalStatus: '2', refuseReason: '食品不能在跳蚤市场转让，可以到街角好店看看。' }),
    goods(101, [6, '瑜伽垫，加厚', 20, '', 'rug', '送一条弹力带。'], me, { goodsStatus: '1' }),
    ...offers.map((offer, index) => goods(60 - index, offer, neighbours[index * 5 % neighbours.length])),
    goods(20, [2, '折叠餐桌', 80, '自提', 'table', '两个人住刚好。'], neighbours[3], { neighborhoodId: '102' }),
  ]
})

export function approveGoods(world: World, goods: Goods) {
  // Each edit starts its own timer, so a timer can find the review already finished; it then stops
  // here and no second message is sent.
  if (goods.approvalStatus !== '0') return
  goods.approvalStatus = '1'
  sendMessage(world, goods.userId, {
    title: '闲置已上架', content: `“${goods.title}”已通过审核，邻居们可以看到了。`, path: `/pagesneighborhood/usedMarket/detail?type=2&id=${goods.id}`,
  })
}

export function resaleGoods({ world, get, post, put }: Sandbox) {
  const all = goodsOf(world)
  const base = '/app/resaleGoods'
  Object.assign(dictionariesOf(world), { goods_status: { 0: '在售', 1: '已售出' } })
  addResidentMenus(world, '邻里生活', [['跳蚤市场', 'shopping-bag', '/pagesneighborhood/usedMarket/list']])

  const shown = (goods: Goods): Goods => ({ ...goods, goodsImagesUrl: fileUrlsOf(world, goods.goodsImages) })
  // Looks through all goods whatever their state, owner or neighbourhood, so the routes that use
  // it have to narrow the result.
  const search = ({ categoryId, title = '' }: Record<string, string>) =>
    all.filter(goods => (!categoryId || goods.categoryId === categoryId) && goods.title.includes(title.trim())).map(shown)

  const findGoods = (id: unknown) => findOrRefuse(all, id, '物品不存在或已下架')

  // Returns a fixed set of fields, so a body can't set the owner, id, neighbourhood or either
  // status through it. It throws before anything is changed, which keeps the stored goods intact
  // when an edit is refused.
  function readGoods({ body }: Call) {
    const { title, description, contactPerson, contactPhone, goodsTags = '', price, categoryId } = body as Goods
    const category = categories.find(({ id }) => id === String(categoryId))
    const goodsImages = fileIdsIn(world, body.goodsImages).join(',')
    if (!category || !title?.trim() || !description?.trim() || !contactPerson?.trim() || !goodsImages) throw new Refusal('请把商品信息填写完整')
    if (!isMobilePhone(contactPhone)) throw new Refusal('手机号格式错误')
    // Zero is allowed for giveaways. Writing it as `!(price >= 0)` also refuses NaN, which `price
    // < 0` would let through.
    if (typeof price !== 'number' || !(price >= 0)) throw new Refusal('商品价格不正确')
    return {
      title, description, contactPerson, contactPhone, goodsTags, price, goodsImages, categoryId: category.id,
      categoryName: category.categoryName,
    }
  }

  function startReview(goods: Goods) {
    goods.approvalStatus = '0'
    setTimeout(() => approveGoods(world, goods), 3 * 60_000).unref?.()
  }

  get(`${base}/queryGoodsCategoryList`, () => categories)
  // A query without `goodsStatus` or `neighborhoodId` finds nothing, as both must equal the stored
  // value; for goods on sale the status is "0".
  get(`${base}/list`, ({ query }) => pageOf(search(query).filter(({ neighborhoodId, goodsStatus, approvalStatus }) =>
    neighborhoodId === query.neighborhoodId && goodsStatus === query.goodsStatus && approvalStatus === '1'), query))
  get(`${base}/myList`, call => pageOfUserRecords(search(call.query), call, 'goodsStatus'))
  get(`${base}/:id`, ({ user, params }) => {
    const goods = findGoods(params.id)
    // Goods that are refused or under review look missing to others, with the same message as an
    // unknown id, while the owner can still open them.
    if (goods.approvalStatus !== '1' && goods.userId !== user.userId) throw new Refusal('物品不存在或已下架')
    return shown(goods)
  })

  post(base, (call) => {
    const neighborhoodId = String(call.body.neighborhoodId)
    if (!world.communities.some(({ id }) => id === neighborhoodId)) throw new Refusal('请先选择小区')
    const goods: Goods = {
      ...readGoods(call), id: nextId(all), userId: call.user.userId, neighborhoodId, remark: '', goodsStatus: '0', approvalStatus: '0',
    }
    all.unshift(goods)
    startReview(goods)
  })
  put(base, (call) => {
    const goods = findGoods(call.body.id)
    if (goods.userId !== call.user.userId) throw new Refusal('只能修改自己发布的物品')
    if (goods.goodsStatus === '1') throw new Refusal('该物品已售出')
    // Marking as sold is handled apart from an edit: other fields of the body are ignored and no
    // review starts, but the goods must be approved. There is no way back through this route,
    // since the check above refuses sold goods.
    if (call.body.goodsStatus === '1') {
      if (goods.approvalStatus !== '1') throw new Refusal('物品还在审核中')
      return void (goods.goodsStatus = '1')
    }
    // An edit takes approved goods off the public list until they are approved again, and sends
    // refused goods into a new review.
    Object.assign(goods, readGoods(call))
    startReview(goods)
  })
}
