/** The property's front door: its entries in the catalogue, and what there is to read and to answer. */
import type { CommunityNews } from '../../src/api/communityNews.ts'
import type { Questionnaire } from '../../src/api/questionnaire.ts'
import type { SnapshotReport } from '../../src/api/snapshot.ts'
import { pageOf, type Sandbox } from '../http.ts'
import { greeting, sendPage } from '../sites/webPage.ts'
import { inHours } from './community.ts'
import { catalogueOf } from './services.ts'

/**
 * The id stays a text because 1900000000000000001 is above Number.MAX_SAFE_INTEGER. As a number it
 * would be rounded, and the entries would no longer match their parent.
 */
const propertyMenu = '1900000000000000001'
/**
 * The position of an entry becomes the end of its id, so a new entry in the middle renumbers those
 * after it. An entry without the fourth value counts as enabled, and an entry with 'N' is passed
 * on as disabled, not left out.
 */
const entries: [menuName: string, icon: string, menuRoute: string, enabled?: string][] = [
  ['物业报修', 'wrench', '/pagespropertyServices/repairRequest/repairRequest'],
  ['物业投诉', 'megaphone', '/pagespropertyServices/feedBack/feedBackRequest'],
  ['物业缴费', 'receipt', '/pagesSub/pfp/index'],
  ['访客预约', 'bust-in-silhouette', '/pagespropertyServices/visitorRegister/visitorRegister'],
  ['来访邀请', 'love-letter', '/pagespropertyServices/visitorInvitation/visitorInvitation'],
  ['物品借用', 'toolbox', '/pagespropertyServices/RentalBorrow/rentalList'],
  ['小区公告', 'loudspeaker', '/pagesProperty/notice?type=1&title=小区公告'],
  ['问卷调查', 'clipboard', '/pagesProperty/questionnaire/questionnaire'],
  ['随手拍', 'camera', '/pagesProperty/snap/snapReport'],
  ['便民资讯', 'newspaper', 'pagespropertyServices/convenience-consulting/convenience-consulting'],
  ['公益信息', 'red-heart', 'pagespropertyServices/public-welfare/public-welfare'],
  ['装修申请', 'paintbrush', '/pagesProperty/renovation/renovation'],
  ['代收记录', 'package', '/pagespropertyServices/collection-behalf-record/collection-behalf-record'],
  ['快递代寄', 'postbox', '', 'N'],
]

const photo = (icon: string) => `/cdn/photo/${icon}.jpg?size=640x400`

/**
 * The keys are the values of `newsType` that the app asks for. The position in a list decides both
 * the id and the age of an item, so the latest news belongs at the top.
 */
const news: Record<string, [title: string, icon: string, content: string][]> = {
  1: [
    ['本周六二次供水水箱清洗', 'droplet', '<p>本周六 09:00 至 12:00，1 至 6 幢停水，请提前储水。恢复供水后请先放水几分钟。</p>'],
    ['元旦假期物业服务安排', 'calendar', '<p>假期期间客服中心 08:30 至 17:30 值班，报修和门岗全天有人。</p>'],
    ['电动自行车请到指定区域充电', 'electric-plug', '<p>为了大家的安全，请勿将电池带入楼道和电梯。南门车棚新增 24 个充电位。</p>'],
    ['地下车库照明改造完成', 'light-bulb', '<p>B 区灯具已全部更换为感应 LED，感谢您的耐心。</p>'],
  ],
  3: [
    ['社区卫生服务中心流感疫苗到苗', 'syringe', '<p class="ql-align-center"><strong>周一至周五 08:30 至 11:00</strong></p><p>请带身份证，在一楼大厅取号。60 岁以上老人免费。</p>'],
    ['小区门口新增公交接驳', 'bus', '<p>接驳 7 号线每 12 分钟一班，直达地铁江陵路站，首班 06:30，末班 22:00。</p>'],
    ['磨刀修伞师傅本周日来小区', 'umbrella', '<p>周日 09:00 至 16:00，南门凉亭。磨刀 5 元，修伞 10 元起。</p>'],
  ],
  4: [
    ['旧衣回收：让温暖继续', 'coat', '<p>洗净打包后投入 3 幢旁的绿色回收箱，每月 15 日由公益机构统一清运。</p>'],
    ['周末陪伴计划招募志愿者', 'heart-hands', '<p>每周六下午陪独居老人聊天、散步，每次两小时，提供岗前培训。</p>'],
  ],
}

/**
 * Position plus one is the id of a questionnaire and also the number in its page address. A change
 * of order therefore changes what an existing link opens.
 */
const questionnaires: [title: string, description: string][] = [
  ['小区停车位优化意见征集', '三分钟，说说您的停车烦恼'],
  ['儿童游乐区改造方案投票', '三个方案，选出您最喜欢的'],
  ['年度物业服务满意度调查', '您的评价会影响明年的服务标准'],
]

const snapshots: [description: string, icons: string[], status: string][] = [
  ['5 幢北侧路灯不亮，晚上散步看不清台阶', ['light-bulb', 'crescent-moon'], '0'],
  ['快递柜旁纸箱堆了两天，挡住了无障碍坡道', ['package'], '1'],
  ['南门绿化带有一棵树倒了', ['deciduous-tree', 'leaf-fluttering-in-wind'], '2'],
  ['游泳池边的地砖松动，小朋友容易绊倒', [], '2'],
]

const choices = ['非常满意', '比较满意', '一般', '需要改进']

export function propertyHome({ world, get, site }: Sandbox) {
  // These defaults are spread first, so that each menu can replace them. The parent keeps the
  // empty route, while an entry brings its own. An entry's id is the parent's id with a two-digit
  // index: the first one ends in 00, the last one in 13.
  const common = { menuType: '1', enabled: 'Y', menuRoute: '' }
  catalogueOf(world).menus.push(
    { ...common, id: propertyMenu, parentId: '0', menuName: '物业服务', iconUrl: '/cdn/icon/office-building.png' },
    ...entries.map(([menuName, icon, menuRoute, enabled = 'Y'], index) => ({
      ...common, id: `${propertyMenu}${String(index).padStart(2, '0')}`, parentId: propertyMenu, menuName, menuRoute, enabled, iconUrl: `/cdn/icon/${icon}.png`,
    })),
  )

  /** A new community has nothing to tell yet. */
  const inCommunity = <Row>(rows: Row[], query: Record<string, string>) => pageOf(['101', '102'].includes(query.communityId) ? rows : [], query)

  // An unknown type gives an empty list and no error. The id joins the type and the index, so the
  // third item of type 1 is '102', published 160 hours ago (20 + 2 * 70).
  get('/app/communityNews/list', ({ query }) => inCommunity((news[query.newsType] ?? []).map(([title, icon, content], index): CommunityNews =>
    ({ id: `${query.newsType}0${index}`, title, content, coverImageUrl: photo(icon), publishTime: inHours(-20 - index * 70) })), query))
  // The address carries the number that the page handler below reads back: the second
  // questionnaire gets /questionnaires/2, followed by the community in the query.
  get('/app/communityQuestionnaire/list', ({ query }) => inCommunity(questionnaires.map(([title, description], index): Questionnaire =>
    ({ id: String(index + 1), title, description, jumpUrl: `sandbox:/questionnaires/${index + 1}?from=app&community=${query.communityId}` })), query))
  // Several pictures travel as one text joined by commas. A report without pictures gets an empty
  // text, as the join of an empty list gives ''.
  get('/app/userCommunitySnapshot/communityList', ({ query }) => inCommunity(snapshots.map(([description, icons, status], index): SnapshotReport =>
    ({ id: String(index + 1), description, status, createTime: inHours(-5 - index * 30), mediaFileUrl: icons.map(photo).join(',') })), query))

  site('/questionnaires/', (_request, response, { pathname, searchParams }) => {
    // For '/questionnaires/2' the split gives '', 'questionnaires' and '2', which leads to index
    // 1. A number outside the list, or a text that is no number, finds nothing and gets the
    // closing words instead.
    const [title, description] = questionnaires[Number(pathname.split('/')[2]) - 1] ?? ['问卷已结束', '感谢您的关注']
    // The form has no action and no method, so the browser loads the same path again with `choice`
    // in the query. `required` keeps it from being sent without a choice.
    const form = `<form class="card">${choices.map(choice => `<p><label><input type="radio" name="choice" value="${choice}" required> ${choice}</label></p>`)
      .join('')}<br><button>提交</button></form>`
    // The presence of `choice` alone decides between the thanks and the form. The answer itself is
    // not stored, so opening the page again without the query shows the form once more.
    sendPage(response, title, greeting(title, description) + (searchParams.has('choice') ? '<section class="card">已收到，谢谢您的意见。</section>' : form))
  })
}
