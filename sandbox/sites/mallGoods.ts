/*
 * Builds the fixed list of mall goods. Each row of offers becomes one record, and its position in
 * the table decides both its id and the text that goes to photoOf along with the icon. The sample
 * orders in mallOrders.ts point at the records by that position too, so a new row belongs at the
 * end.
 */
import type { MallGoods } from '../../src/api/mall.ts'
import { photoOf } from '../ground/pictures.ts'

const offers: [name: string, icon: string, price: number, otPrice?: number, tags?: string, sales?: number][] = [
  ['赣南脐橙 5斤装 单果80mm起', 'orange', 29.9, 39.9, '产地直发', 2318],
  ['东北五常大米 稻花香2号 5kg', 'grains', 59.9, 79, '新米上市', 1864],
  ['农家散养土鸡蛋 30枚', 'egg', 36.8, 45, '坏一赔二', 3021],
  ['临安山核桃仁 250g', 'acorn', 49.9, undefined, '手剥果仁', 412],
  ['西湖龙井 明前特级 100g', 'tea-bag', 168, 218, '产地直发', 96],
  ['舟山带鱼段 2kg', 'fish', 99, 138, '船冻锁鲜', 754],
  ['鲜牛奶 950ml×2瓶 当日达', 'pint-glass', 25.8, 29.8, '每日现配', 1530],
  ['红富士苹果 12枚礼盒', 'rose/orange', 39.9, undefined, '脆甜多汁', 688],
  ['手工鲜肉水饺 500g×3袋', 'bowl-steam', 42, 54, '当天现包', 921],
  ['象山基围虾 净重1kg', 'shrimp', 88, 108, '鲜活到家', 347],
  ['竹浆抽纸 130抽×24包', 'toilet-paper', 32.9, 49.9, undefined, 5210],
  ['植萃洗手液 500ml×3瓶', 'hand-soap', 27.9, 35, '温和不刺激', 803],
  ['软毛护龈牙刷 8支家庭装', 'tooth', 19.9, undefined, undefined, 1276],
  ['加厚折叠晴雨伞 十骨', 'umbrella', 45, 69, '抗风加固', 266],
  ['新西兰金奇异果 16枚', 'green/orange-slice', 69.9, 89, '维C之王', 530],
  ['丹东草莓 3斤装 顺丰冷链', 'rose/acorn', 79, 99, '坏果包赔', 1102],
  ['洋槐蜂蜜 500g 玻璃瓶', 'jar', 46, undefined, '自家蜂场', 158],
  ['全麦吐司 400g×2袋', 'bread', 18.8, 23.8, '0添加蔗糖', 947],
  ['云南牛油果 6枚', 'avocado', 42, 52, '产地直发', 385],
  ['有机时蔬盲盒 6种 3kg', 'plant', 39.8, 49.8, '当日采摘', 1420],
  ['山东沙地胡萝卜 5斤装', 'carrot', 12.9, undefined, undefined, 877],
  ['智利车厘子 JJ级 2斤', 'cherries', 89, 119, '空运直达', 612],
  ['桐乡杭白菊 250g', 'flower', 29, 36, '当季新花', 203],
  ['LED护眼台灯泡 3只装', 'lightbulb', 24.9, 39, undefined, 441],
  ['纯棉四件套 1.8m床', 'bed', 259, 399, '亲肤60支', 87],
  ['儿童护脊书包 1至3年级', 'backpack', 129, 169, '减负设计', 74],
  ['绿萝盆栽 带盆两株', 'potted-plant', 19.9, 29.9, '好养护', 1033],
  ['陪睡小熊 45cm', 'lego-smiley', 59, undefined, '可机洗', 0],
  ['不粘炒锅 32cm 燃气电磁通用', 'cooking-pot', 149, 199, undefined, 318],
  ['手提菜篮 加厚竹编', 'handbag', 35, undefined, undefined, 41],
]

/**
 * Ids start at 1, so the row at position 0 gets the id '1'. Missing sales count as 0, and hot
 * needs more than 1500: 1530 is enough, 1420 isn't. The '/cdn/' is cut out of the image path
 * because the order pages put '/cdn/mall/' before it themselves.
 */
export const goods = offers.map(([name, icon, price, otPrice, tags, sales = 0], index): MallGoods => ({
  id: String(index + 1), name, price, otPrice, tags, sales, hot: sales > 1500,
  image: photoOf(icon, '600x600', String(index)).replace('/cdn/', ''),
}))
