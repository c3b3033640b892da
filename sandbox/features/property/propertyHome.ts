/*
 * Adds the property services to the menus of the service catalogue: one parent menu and a child
 * for each entry in the table. The children point to the parent by its id, and their own ids are
 * built from that id and their position. There are no routes here; the setup only appends to the
 * shared list, so running it twice for one world would add the menus twice.
 */
import { iconOf } from '../../ground/pictures.ts'
import type { Sandbox } from '../../http.ts'
import { catalogueOf } from '../../ground/services.ts'

/**
 * Has to stay a string, because a number of this size is beyond the range in which JavaScript
 * represents integers exactly.
 */
const propertyMenu = '1900000000000000001'
/**
 * The position of an entry becomes part of its menu id, so inserting one in the middle changes the
 * ids of those after it. Leaving out `enabled` means "Y"; the last entry is turned off with "N".
 */
const entries: [menuName: string, icon: string, menuRoute: string, enabled?: string][] = [
  ['物业报修', 'wrench', '/pagespropertyServices/repairRequest/repairRequest'],
  ['物业投诉', 'chat-centered-text', '/pagespropertyServices/feedBack/feedBackRequest'],
  ['物业缴费', 'receipt', '/pagesSub/pfp/index'],
  ['访客预约', 'user-check', '/pagespropertyServices/visitorRegister/visitorRegister'],
  ['来访邀请', 'envelope-open', '/pagespropertyServices/visitorInvitation/visitorInvitation'],
  ['物品借用', 'toolbox', '/pagespropertyServices/RentalBorrow/rentalList'],
  ['小区公告', 'megaphone', '/pagesProperty/notice?type=1&title=小区公告'],
  ['社区热点', 'fire', '/pagesProperty/hotTopic'],
  ['问卷调查', 'clipboard-text', '/pagesProperty/questionnaire/questionnaire'],
  ['表决投票', 'check-square', '/pagesProperty/ballotVote/ballotVote'],
  ['物业打分', 'star', '/pagesProperty/propertyRate/scoring'],
  ['随手拍', 'camera', '/pagesProperty/snap/snapReport'],
  ['便民资讯', 'newspaper', 'pagespropertyServices/convenience-consulting/convenience-consulting'],
  ['公益信息', 'heart', 'pagespropertyServices/public-welfare/public-welfare'],
  ['社区活动', 'confetti', '/pagesProperty/cummunity-activity/cummunity-activity'],
  ['志愿服务', 'handshake', '/pagesProperty/volunteer/list'],
  ['技能互助', 'palette', '/pagesProperty/person-skill/index'],
  ['服务电话', 'phone-call', '/pagesProperty/service-hotline/service-hotline'],
  ['公共收益', 'chart-bar', '/pagesProperty/public-resources/public-resources'],
  ['视频监控', 'security-camera', '/pagesProperty/videoMonitoring/list'],
  ['装修申请', 'paint-roller', '/pagesProperty/renovation/renovation'],
  ['空房代管', 'key', '/pagesProperty/vacant-rooms/vacant-rooms'],
  ['代收记录', 'package', '/pagespropertyServices/collection-behalf-record/collection-behalf-record'],
  ['快递代寄', 'mailbox', '', 'N'],
]

export function propertyHome({ world }: Sandbox) {
  const common = { menuType: '1', enabled: 'Y', menuRoute: '' }
  // The shared fields are spread first so that each child can replace the route and the enabled
  // flag. The index is padded to two digits, which makes the children's ids end in "00" to "23"
  // and keeps them equally long.
  catalogueOf(world).menus.push(
    { ...common, id: propertyMenu, parentId: '0', menuName: '物业服务', iconUrl: iconOf('buildings') },
    ...entries.map(([menuName, icon, menuRoute, enabled = 'Y'], index) => ({
      ...common, id: `${propertyMenu}${String(index).padStart(2, '0')}`, parentId: propertyMenu, menuName, menuRoute, enabled,
      iconUrl: iconOf(icon),
    })),
  )
}
