/*
 * Builds the menu of the user's own page from sections of entries, with an extra section on top
 * for users who work in a role. Each world has its own copy of the menus, to which features add
 * entries while they are set up. The call then flattens the sections into one list, in which the
 * entries point to their section by `parentId`.
 */
import type { ServiceMenu } from '../../src/api/service.ts'
import type { Sandbox } from '../http.ts'
import { perWorld, type User, type World } from '../world.ts'
import { iconOf } from './pictures.ts'

/** With the `menuType` "1", an entry opens a page of the app, and with "4" an external web page. */
type Entry = [menuName: string, icon: string, menuRoute: string, menuType?: string]
/**
 * Maps a section's title, or a role in the staff menus, to its entries. The order of keys and
 * entries is the order in the menu.
 */
type Sections = Record<string, Entry[]>

const residentMenus: Sections = {
  我的社区: [
    ['物业报修', 'wrench', '/pagespropertyServices/repairRequest/repairRequest'],
    ['来访邀请', 'envelope-open', '/pagespropertyServices/visitorInvitation/visitorInvitation'],
    ['随手拍', 'camera', '/pagesProperty/snap/snapReport'],
    ['我的车辆', 'car-profile', '/pagesProperty/carmanage/carmanage'],
  ],
  更多服务: [
    ['收货地址', 'map-pin', '/pagesSub/address/address'],
    ['我的收藏', 'star', '/pagesSub/favorite/favorite'],
    ['邀请好友', 'gift', '/pagesSub/mime/invite/index'],
    ['健康膳食', 'bowl-food', '/pagesSub/healthdiet/healthdiet'],
  ],
  '示例页面（非本人数据）': [
    ['家庭设备', 'device-mobile', '/pagesSub/mime/deviceManage'],
    ['车辆备忘', 'moped', '/pagesSub/mime/vehicle'],
    ['物业账单', 'receipt', '/pagesProperty/propertyBill/houses'],
    ['健康档案', 'stethoscope', '/pagesSub/mime/healthRecord'],
    ['收藏夹', 'bookmark-simple', '/pagesSub/mime/collect/collect'],
    ['消息中心', 'bell', '/pagesSub/msg/msg'],
    ['聊一聊', 'chat-circle-dots', '/pagesSub/chat/chat-list'],
  ],
}

/**
 * The keys are values of a user's `role`, not titles. A user whose role isn't listed gets no
 * workbench section.
 */
const staffMenus: Sections = {
  property: [
    ['房屋审批', 'house-simple', '/pagesSub/house/review/review'],
    ['来访审批', 'user-check', '/pagespropertyServices/visitorRegister/review/review'],
    ['物业维修', 'wrench', '/pagespropertyServices/repairRequest/repairRecordProperty'],
  ],
  housekeeping: [
    ['我的订单', 'clipboard-text', '/pagesOrder/housekeeping-service/order'],
    ['个人中心', 'identification-card', '/pagesOrder/housekeeping-service/mine'],
  ],
  cashier: [
    ['餐饮扫一扫', 'cooking-pot', '/pagesCharge/servicePoint/cateringScan'],
    ['订单管理', 'receipt', '/pagesOrder/chargeOrder/orderManage'],
  ],
}

/** Whether the user works for the property company. */
export const isStaff = ({ role }: User) => role === 'property'

/**
 * Cloned for each world because `addEntries` changes the arrays in place. Without the copies,
 * entries added in one world would show up in the others.
 */
const menusOf = perWorld(() => ({ resident: structuredClone(residentMenus), staff: structuredClone(staffMenus) }))

/**
 * Creates the section if it doesn't exist yet, which puts it after the present ones. An entry
 * whose route is already in the section is skipped, even if its name or icon differs, so adding
 * the same entries twice has no effect.
 */
function addEntries(sections: Sections, name: string, entries: Entry[]) {
  const section = (sections[name] ??= [])
  section.push(...entries.filter(([, , route]) => !section.some(([, , other]) => other === route)))
}
/**
 * `section` is the title shown in the menu, so it has to match an existing title exactly to extend
 * that section.
 */
export const addResidentMenus = (world: World, section: string, entries: Entry[]) =>
  addEntries(menusOf(world).resident, section, entries)
export const addStaffMenus = (world: World, role: 'property' | 'housekeeping' | 'cashier', entries: Entry[]) =>
  addEntries(menusOf(world).staff, role, entries)

export function mine({ world, get }: Sandbox) {
  get('/myAppMenuList', (call) => {
    // Without an authorization header the menu is empty. The check comes before the first use of
    // `call.user`.
    if (!call.headers.authorization) return []
    const { resident, staff } = menusOf(world)
    // A user without a role looks up the key 'undefined', which isn't there, so `workbench` is
    // undefined and the spread below adds nothing.
    const workbench = staff[String(call.user.role)]
    // The ids come from positions, so they depend on the role. For a resident, 我的社区 is `me0` and
    // its first entry `me0-0`; for a cashier the workbench is `me0`, and 我的社区 moves to `me1`. The
    // parent '0' marks a section.
    return Object.entries({ ...(workbench && { 工作台: workbench }), ...resident }).flatMap(([title, entries], section): ServiceMenu[] => {
      // Defaults for both levels: a section keeps the empty route and icon, while an entry
      // overrides them along with the type.
      const common = { enabled: 'Y', iconUrl: '', menuRoute: '', menuType: '1' }
      return [
        { ...common, id: `me${section}`, parentId: '0', menuName: title },
        ...entries.map(([menuName, icon, menuRoute, menuType = '1'], place) => ({
          ...common, id: `me${section}-${place}`, parentId: `me${section}`, menuName, menuRoute, menuType, iconUrl: iconOf(icon),
        })),
      ]
    })
  })
}
