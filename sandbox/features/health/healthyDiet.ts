/*
 * Serves a fixed set of diet articles through two read-only routes, a paged list and a lookup by
 * id. The article table is expanded into full records when `healthyDiet` is called, and both
 * routes read that one array, so an id taken from the list is found by the lookup.
 */
import type { HealthyDiet } from '../../../src/features/health/api/healthyDiet.ts'
import { photoOf } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'

const articles: [title: string, picture: string, advice: string][] = [
  ['立冬进补，先暖脾胃', 'cooking-pot', '山药、南瓜和小米温和好消化，每餐七分饱，给肠胃留一点余地。'],
  ['控糖也能吃得香：一周主食搭配', 'grains', '把三分之一的白米换成燕麦、糙米或红豆，餐后血糖更平稳。'],
  ['给爸妈的低盐菜谱', 'bowl-steam', '用葱姜蒜、醋和柠檬提味，每人每天的盐不超过一啤酒瓶盖。'],
  ['孩子不爱吃蔬菜怎么办', 'carrot', '切小、做彩、一起下厨，让孩子自己给蔬菜起名字。'],
  ['一碗汤里的学问', 'bowl-steam', '汤里的营养不如汤里的肉，喝汤也别忘了吃料，先撇去浮油。'],
  ['早餐吃好的三个标准', 'egg', '有主食、有蛋白质、有蔬果，十分钟就能端上桌。'],
  ['痛风人群的海鲜红绿灯', 'shrimp', '沙丁鱼、贝类要避开，三文鱼少量可以，急性期一律不吃。'],
  ['全谷物，从一片面包开始', 'bread', '看配料表第一位是不是全麦粉，颜色深不等于全麦。'],
  ['每天一把坚果', 'acorn', '原味最好，一小把约二十五克，放在早餐或下午茶里。'],
  ['补钙不只靠牛奶', 'cheese', '豆腐、芝麻酱、深色绿叶菜都是好来源，别忘了晒太阳。'],
  ['清润一夏的绿豆汤', 'pint-glass', '大火烧开十分钟汤色最绿，想吃软糯就多煮半小时。'],
  ['水果什么时候吃', 'rose/orange', '两餐之间最合适，每天半斤左右，果汁不能代替水果。'],
]

export function healthyDiet({ get }: Sandbox) {
  // Ids follow the position in the table, so a row put in the middle renumbers those after it. The
  // day falls by one per row, from 20 at index 0 to 09 at index 11; index 20 would give day 00.
  const diets = articles.map(([title, picture, advice], index): HealthyDiet => ({
    id: String(index + 1),
    title,
    dietItemsPicUrl: [1, 2].map(seed => photoOf(picture, '700x400', `${seed}`)).join(', '),
    createTime: `2026-12-${String(20 - index).padStart(2, '0')} 09:00:00`,
    content: `<p>${advice}</p><h2>怎么做</h2><ul><li>食材选当季的，颜色越多越好。</li><li>少油少盐，蒸煮优先。</li><li>细嚼慢咽，一餐不少于二十分钟。</li></ul>
      <blockquote>有慢性病的邻居，请先听医生的建议。</blockquote>`,
  }))

  get('/app/healthyDiet/list', ({ query }) => pageOf(diets, query))
  get('/app/healthyDiet/:id', ({ params }) => {
    const diet = diets.find(({ id }) => id === params.id)
    if (!diet) throw new Refusal('文章不存在或已下架')
    return diet
  })
}
