/*
 * Answers a question in everyday words with the service menus that fit it best. Menus and
 * questions are both cut into pairs of characters, and a menu scores by the pairs it shares with
 * the question. The menu texts are indexed once, when `knowledge` is called, so services added
 * later aren't found.
 */
import type { ServiceMenu } from '../../../src/api/service.ts'
import type { KnowledgeMenuMatch } from '../../../src/features/home/api/knowledge.ts'
import { catalogueOf } from '../../ground/services.ts'
import type { Sandbox } from '../../http.ts'

/**
 * The keys must equal the `menuName` exactly. A menu without an entry is still found by its name
 * and its services.
 */
const usualWords: Record<string, string> = {
  管道疏通: '堵了 马桶堵 水池堵 下水道堵 不通 水管',
  水龙头维修: '水管 漏水 滴水',
  助浴助洁: '给老人洗澡 老人洗 洗澡 擦身',
  开锁换锁: '钥匙忘带 钥匙丢 进不了门 门开不了 锁坏',
  生活缴费: '交水费 电费 燃气费 煤气费 物业费 宽带费 有线电视 欠费 账单 户号',
  停车缴费: '交停车费 停车场 车位 出场 车牌',
  充电桩: '电动车 电瓶车 充电 新能源',
  自助洗车: '自己洗车 洗车机',
  托育服务: '孩子 托班 带孩子 幼儿园 上班没人带娃',
  临时照料: '孩子 没人带 放学 照看 临时',
  住家照护: '老人 保姆 住家 长期 卧床 失能',
  健康膳食: '吃什么 菜谱 饮食 控糖 血糖 减肥 低盐',
  预约洗衣: '洗衣服 干洗 上门取衣',
  社区视频: '看视频 教学 学习 消防 灭火',
}

/**
 * Matches are replaced by a space, not removed, so that the characters around them don't form a
 * false pair. 我家水管堵了怎么办 leaves 水管堵, which gives 水管 and 管堵.
 */
const fillerWords = /怎么办?|什么|我[要想]|我家|家里|哪里|哪儿|请问|可以|帮[我忙]|一下|有没有|需要|找[个谁人]|[的了吗呢啊吧]/g

/** Splits the text into pairs of characters, because most Chinese words have two characters. */
const pairsOf = (text: string) => new Set(text.split(/[^\p{L}\p{N}]+/u).flatMap(part =>
  [...part].slice(1).map((character, index) => [...part][index] + character)))

/**
 * A disabled menu keeps its place in the results but gets an empty route. A menu without its own
 * route opens the general service list.
 */
const routeOf = ({ id, menuName, menuRoute, enabled }: ServiceMenu) => enabled === 'N'
  ? ''
  : menuRoute || `/pagesSub/service/service-list/service-list?${new URLSearchParams({ menuId: id, menuName })}`

export function knowledge({ world, post }: Sandbox) {
  const { menus, services } = catalogueOf(world)
  const entries = menus.filter(({ parentId, menuType }) => parentId !== '0' && menuType === '1').map((menu) => {
    const offers = services.filter(({ menuId }) => menuId === menu.id).map(({ title, overview }) => `${title} ${overview}`)
    // The name is part of `words` too, so a pair found in the name counts its weight plus 1.
    return { menu, name: pairsOf(menu.menuName), words: pairsOf([menu.menuName, usualWords[menu.menuName], ...offers].join(' ')) }
  })

  /** A pair of characters counts more if few entries contain it. */
  const weigh = (pair: string) => 1 / Math.max(1, entries.filter(({ words }) => words.has(pair)).length)

  post('/app/agent/knowledgeMenuSearch', ({ body: { query, maxResults } }) => {
    const asked = [...pairsOf(String(query).replace(fillerWords, ' '))].map(pair => ({ pair, weight: weigh(pair) }))
    // A pair found in two entries weighs 0.5, so it adds 1.5 to an entry with it in the name and
    // 0.5 to the other.
    const found = entries.map(({ menu, name, words }) => ({
      menu,
      score: asked.reduce((sum, { pair, weight }) => sum + (words.has(pair) ? weight : 0) + (name.has(pair) ? 1 : 0), 0),
    })).filter(({ score }) => score > 0).sort((a, b) => b.score - a.score)
    // Drops weak matches: with a best score of 1.5, anything up to 0.3 goes. If nothing was found
    // the callback never runs, so `found[0]` isn't read.
    return found.filter(({ score }) => score > found[0].score / 5).slice(0, maxResults)
      .map(({ menu }): KnowledgeMenuMatch => ({ menuName: menu.menuName, redirectUrl: routeOf(menu) }))
  })
}
