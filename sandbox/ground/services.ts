/*
 * Expands the short entries of `offerings.ts` into the full records that the app reads.
 * `createCatalogue` walks through the groups and makes a menu for each group, entry and link, a
 * service for each offer, and reviews for each entry. Details such as sales, cover heights and the
 * number of reviews are computed from the ids, so they are the same on every run, while review
 * times depend on the current time.
 */
import dayjs from 'dayjs'
import type { ServiceMenu, ServiceOffering, ServiceReview } from '../../src/api/service.ts'
import { groups, opinions, reviewers, type Group, type Link, type Offer } from '../features/catalogue/offerings.ts'
import { perWorld } from '../world.ts'
import { iconOf, photoOf } from './pictures.ts'

type Review = ServiceReview & { menuId: string }

/**
 * Services with these titles have a video as their cover instead of a photo.
 */
const clips: Record<string, string> = { 日常保洁: 'cleaning', 全屋深度保洁: 'cleaning', 挂机空调清洗: 'cooling', 中央空调清洗: 'cooling' }

/**
 * These services stay in the list, but `enabled` is "N".
 */
const discontinued = ['除甲醛检测']

function toMenu(id: string, parentId: string, { name, icon, route, type, enabled = 'Y', badge }: Link): ServiceMenu {
  // For other types these two fields are absent, not empty.
  const program = type === '3' ? { appId: 'wx0000sandbox01', originalId: 'gh_sandbox01' } : {}
  return {
    id, parentId, menuName: name, menuRoute: route, menuType: type, iconUrl: iconOf(icon), enabled, badgeType: badge, ...program,
  }
}

function toService(id: string, menu: ServiceMenu, group: Group, icon: string, [title, overview, options, tags]: Offer): ServiceOffering {
  const number = Number(id)
  // Full-width commas separate the options, and a space separates name and price. For service
  // 1001, "A 99，B 159" gives the charges 10011 and 10012, and the first price, 99, becomes the
  // prepayment.
  const charges = options.split('，').map((option, index) => {
    const [chargesKey, chargesValue] = option.split(' ')
    return { id: `${id}${index + 1}`, chargesKey, chargesValue }
  })
  // The set drops repeats, so a service with its group's icon has fewer pictures, not the same one
  // twice.
  const pictures = [...new Set([icon, group.icon, 'sparkle'])]
    .map((name, index) => ({ fileUrl: photoOf(name, '600x450', id + (index || '')), type: 'image' }))
  // Remainders of the number vary the services. For 1001, 1001 % 5 is 1, so a photo cover is 640
  // high, and 1001 * 37 % 480 gives 77 sales.
  return {
    id, title, overview, menuId: menu.id, menuName: menu.menuName, icon: tags, charges,
    coverImageUrl: clips[title] ? `/cdn/video/${clips[title]}.mp4` : photoOf(icon, `600x${[480, 640, 560, 760, 600][number % 5]}`, id),
    serviceSources: pictures,
    prepayment: Number(charges[0].chargesValue),
    monthSales: number * 37 % 480,
    serviceAreaScopeText: number % 3 ? '滨江区长河、西兴、浦沿街道' : '',
    feeDescription: group.fee,
    description: {
      descriptionInfo: `<p>${overview}。</p><h2>服务流程</h2><ol>${group.steps.map(step => `<li>${step}</li>`).join('')}</ol>`
        + `<p><img src="${photoOf(icon, '600x400', `${id}d`)}" width="600" height="400" alt=""></p>`
        + `<blockquote>服务不满意，24 小时内联系客服，免费返工。</blockquote>`,
    },
    enabled: discontinued.includes(title) ? 'N' : 'Y',
    enterpriseId: 'ww0000sandbox',
    customerServiceLink: 'https://work.weixin.qq.com/kfid/sandbox',
    unionPayDiscountEnabled: number % 4 ? 'N' : 'Y',
    stockControlEnabled: number % 2 ? 'Y' : 'N',
  }
}

function toReviews({ id, menuName }: ServiceMenu) {
  const number = Number(id)
  // Menu 101 gets 17 reviews, since 707 % 23 is 17. A multiple of 23 gets none.
  return Array.from({ length: number * 7 % 23 }, (_, index): Review => {
    const [ratingStars, commentTags, commentContent] = opinions[(number + index * 4) % opinions.length]
    // Each review is four days older than the one before, so the newest comes first. Even that one
    // is at least a day old, and the hours stay between 9 and 19.
    return {
      menuId: id, serviceMenuName: menuName, ratingStars, commentTags, commentContent,
      nickName: reviewers[(number + index * 5) % reviewers.length],
      commentTime: dayjs().subtract(1 + index * 4 + number % 4, 'day').hour(9 + index % 11).format('YYYY-MM-DD HH:mm:ss'),
    }
  })
}

function createCatalogue() {
  const menus: ServiceMenu[] = []
  const services: ServiceOffering[] = []
  const reviews: Review[] = []

  groups.forEach((group, index) => {
    const groupId = String(index + 1)
    // Counts the menus already in the list, so each one must be pushed before the next id is made.
    // The third menu of group 2 gets "203".
    const nextId = () => `${groupId}${String(menus.filter(({ parentId }) => parentId === groupId).length + 1).padStart(2, '0')}`
    menus.push(toMenu(groupId, '0', { name: group.name, icon: group.icon, route: '', type: '1' }))
    group.entries.forEach(([name, icon, ...offers], place) => {
      // Only a group's first entry can have a badge, and in every fourth group, from the first on,
      // it is empty.
      const menu = toMenu(nextId(), groupId, { name, icon, route: '', type: '1', badge: place ? undefined : String(index % 4 || '') })
      menus.push(menu)
      reviews.push(...toReviews(menu))
      // Service ids run on through all groups, starting at 1001. Every second offer shows the
      // group's icon.
      offers.forEach((offer, index) =>
        services.push(toService(String(1001 + services.length), menu, group, index % 2 ? group.icon : icon, offer)))
    })
    group.links?.forEach(link => menus.push(toMenu(nextId(), groupId, link)))
  })
  return { menus, services, reviews }
}

export type Catalogue = ReturnType<typeof createCatalogue>
export const catalogueOf = perWorld(createCatalogue)
