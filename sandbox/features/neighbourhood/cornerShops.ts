/*
 * Answers the corner shop pages from a fixed table of shops and a list of ratings taken per world.
 * The shops hold no score: `ranked` works out averages and places from the ratings at each
 * request, so a rating that is posted or deleted shows in the next answer. Posting and deleting
 * edit the ratings array in place, and a new row goes in front because the lists are served newest
 * first.
 */
import type { CornerShop, CornerShopCategory, ShopRating } from '../../../src/features/neighbourhood/api/cornerShop.ts'
import { addPhotos, photoOf } from '../../ground/pictures.ts'
import { FullAnswer, pageOf, Refusal, type Sandbox } from '../../http.ts'
import { profileOf } from '../../neighbours.ts'
import { perWorld } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { addResidentMenus } from '../../ground/mine.ts'
import { fileUrlsOf, fileIdsIn } from '../../ground/oss.ts'
import { findOrRefuse, findOwn, nextId } from '../../ground/records.ts'

type Shop = Omit<CornerShop, 'avgRating' | 'totalRank'> & { categoryId: string, areaCode: string }
type Rating = Omit<ShopRating, 'nickName'> & { userId: string, shopId: string, rating: number }

const categories = ['美食小吃', '烘焙茶饮', '生活服务', '鲜花绿植', '亲子宠物', '文具书店']
  .map((categoryName, index): CornerShopCategory => ({ id: String(index + 1), categoryName }))

/**
 * A shop's position gives its id, `s1` for the first row, and `opinions` points at shops by that
 * number. Inserting a row anywhere but at the end would move existing opinions to other shops.
 */
const shops = ([
  [1, '老街面馆', 'bowl-steam,cooking-pot,fork-knife', '0571-86660201', '江陵路 128 号'],
  [4, '拾光花店', 'flower-tulip,flower', '13900000031', '滨文路 36 号'],
  [3, '阿力修鞋配钥匙', 'key,wrench', '13900000032', '江畔云庭南门'],
  [2, '麦香小屋', 'bread,cookie,cake', '0571-86660204', '江汉大道 52 号'],
  [5, '毛球宠物洗护', 'paw-print,hand-soap', '0571-86660205', '书院路 9 号'],
  [1, '姐妹馄饨', 'bowl-steam', '13900000036', '江陵路 140 号'],
  [3, '巷口理发店', 'scissors', '13900000037', '知行路 21 号'],
  [6, '半亩书屋', 'books,coffee', '0571-86660208', '明德路 66 号'],
  [2, '一只柠檬', 'pint-glass,orange-slice', '13900000039', '滨盛大道 88 号'],
  [3, '周记干洗', 't-shirt', '0571-86660210', '泰安路 15 号'],
  [5, '小脚丫童鞋', 'sneaker', '', '江汉大道 60 号'],
  [1, '胖哥烧饼', 'bread', '13900000042', '江畔云庭北门'],
] as const).map(([categoryId, shopName, icons, phone, address], index): Shop => ({
  id: `s${index + 1}`, categoryId: String(categoryId), areaCode: '330108', shopName, phone, address,
  coverImageUrl: photoOf(icons.split(',')[0]), mediaFileUrl: icons.split(',').map(icon => photoOf(icon)).join(','),
}))

const opinions: [shop: number, userId: string, rating: number, hoursAgo: number, content: string, icons?: string][] = [
  [1, 'n1', 5, 4, '片儿川还是老味道，笋片给得足。早上七点就开门。', 'bowl-steam,fork-knife'],
  [1, '2', 4.5, 30, '下班晚也有热汤面，老板会记得你不吃香菜。'],
  [1, '1', 5, 52, '带孩子来吃，小碗面可以单点。', 'cooking-pot'],
  [1, 'n2', 4.5, 120, '中午人多，要排十来分钟。'],
  [2, '8', 4.5, 20, '临时要一束花，半小时就包好了，还送了养护卡。', 'flower-tulip'],
  [2, 'n3', 4, 90, '品种不多，但都很新鲜。'],
  [4, 'n3', 5, 12, '全麦面包不甜，孩子当早餐正好。', 'bread,cookie'],
  [4, '1', 4, 75, '晚上八点以后打八折，去晚了就没有了。'],
  [5, 'n4', 4.5, 48, '我家狗怕吹风，店员很有耐心。', 'paw-print'],
  [6, 'n1', 4, 33, '现包现煮，荠菜馅最好。'],
  [7, 'n4', 3.5, 200, '十五块，剪得快。'],
  [8, 'n2', 5, 66, '二楼可以坐一下午，周末有绘本故事会。', 'books,coffee,potted-plant'],
  [9, '8', 3.5, 15, '少糖也偏甜。'],
]

/**
 * Ids follow the order of `opinions` and are given before the sort, so they say nothing about age.
 * The sort compares the time strings in reverse, which puts the newest first.
 */
const ratingsOf = perWorld(world => opinions.map(([shop, userId, rating, hoursAgo, content, icons], index): Rating => ({
  id: String(index + 1), shopId: `s${shop}`, userId, rating, content, createTime: inHours(-hoursAgo),
  mediaFile: icons ? addPhotos(world, ...icons.split(',')) : '',
})).sort((a, b) => b.createTime!.localeCompare(a.createTime!)))

/**
 * Without the `g` flag `test` keeps no position between calls, so one shared pattern works for
 * every request.
 */
const forbidden = /加微信|刷单|https?:/

export function cornerShops({ world, get, post, delete: remove }: Sandbox) {
  const ratings = ratingsOf(world)
  const base = '/app/neighborhoodCornerShop'
  addResidentMenus(world, '邻里生活', [['街角好店', 'storefront', '/pagesneighborhood/cornerShop/list']])

  function ranked(): CornerShop[] {
    const rated = shops.map((shop) => {
      const stars = ratings.filter(({ shopId }) => shopId === shop.id).map(({ rating }) => rating)
      // A shop without ratings gets average 0, because `&&` stops before the division that would
      // give NaN.
      return { shop, average: stars.length && stars.reduce((sum, rating) => sum + rating, 0) / stars.length, count: stars.length }
    })
    // Only rated shops compete. The unrounded average decides, then the number of ratings: shops 4
    // and 5 both start at 4.5, and shop 4 goes first with two ratings against one.
    const order = rated.filter(({ count }) => count).sort((a, b) => b.average - a.average || b.count - a.count)
    // `indexOf` gives -1 for an unrated shop, so its `totalRank` becomes 0. Shop 1 starts with 5,
    // 4.5, 5 and 4.5, which makes "4.75" and, behind shop 8 with "5.00", rank 2. The rows keep the
    // order of the shop table, not of the ranking.
    return rated.map(entry => ({ ...entry.shop, avgRating: entry.average.toFixed(2), totalRank: order.indexOf(entry) + 1 }))
  }

  const findShop = (id: unknown) => findOrRefuse(ranked(), id, '店铺不存在')

  const shown = (rating: Rating): ShopRating => ({
    ...rating, ...profileOf(world, rating.userId), mediaFileUrl: fileUrlsOf(world, rating.mediaFile),
  })
  /** The app expects the rows of these lists inside `data`. */
  const pageIn = (rows: unknown[], query: Record<string, string>) => new FullAnswer({ data: pageOf(rows, query).fields })

  get(`${base}/list`, ({ query: { areaCode, shopName = '', categoryId, ...page } }) => {
    const found = (ranked() as (CornerShop & Shop)[]).filter(shop => (!areaCode || shop.areaCode === areaCode)
      && shop.shopName.includes(shopName) && (!categoryId || shop.categoryId === categoryId))
    return pageIn(found, page)
  })
  get(`${base}/category/list`, () => categories)
  get(`${base}/:id`, ({ params }) => findShop(params.id))

  get(`${base}/rating/list`, ({ query }) => pageIn(ratings.filter(({ shopId }) => shopId === query.shopId).map(shown), query))
  get(`${base}/rating/myList`, ({ user, query }) => pageIn(ratings.filter(({ userId }) => userId === user.userId).map((rating) => {
    const { shopName, coverImageUrl } = findShop(rating.shopId)
    return { ...shown(rating), shopName, coverImage: coverImageUrl }
  }), query))
  post(`${base}/rating`, ({ user, body }) => {
    const { id: shopId } = findShop(body.shopId)
    const rating = Number(body.rating)
    const content = String(body.content ?? '').trim()
    // Half steps only: 4.5 doubles to 9 and passes, 4.3 doubles to 8.6 and is refused. A missing
    // rating becomes NaN and fails the first comparison.
    if (!(rating > 0 && rating <= 5 && Number.isInteger(rating * 2))) throw new Refusal('请选择评分')
    if (!content) throw new Refusal('请填写内容')
    if (forbidden.test(content)) return { success: false, message: '内容含有广告或链接，请修改后再发布' }
    const mediaFile = fileIdsIn(world, body.mediaFile).join(',')
    ratings.unshift({ id: nextId(ratings), shopId, userId: user.userId, rating, content, mediaFile, createTime: inHours(0) })
    return { success: true }
  })
  // `indexOf` compares identity, so this needs `findOwn` to return the element itself and to throw
  // when there is none; -1 would make `splice` drop the last row.
  remove(`${base}/rating/:id`, call => void ratings.splice(ratings.indexOf(findOwn(ratings, call, call.params.id, '评价不存在')), 1))
}
