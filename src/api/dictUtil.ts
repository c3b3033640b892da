import { shallowReactive } from 'vue'
import { picturesInView } from '@/platform/firstPictures'
import { network } from '@/platform/network'
import { fetchDictByType, type DictItem } from './dictionary'
import { quietly } from './request'

/** Kept for the app's run; a label on the screen follows when its dictionary arrives. */
const cache = shallowReactive(new Map<string, DictItem[]>())

const load = (dictType: string) => fetchDictByType({ dictType }).catch((error) => {
  console.error(`获取字典类型 [${dictType}] 失败:`, error)
})

async function loadAndKeep(type: string) {
  const items = await load(type)
  if (!items) {
    missing.add(type)
    return []
  }
  cache.set(type, items)
  missing.delete(type)
  return items
}

/** Loads on their way: parts of a page that ask together share one. */
const running = new Map<string, Promise<DictItem[]>>()

async function getDictByType(type: string) {
  const known = cache.get(type) ?? running.get(type)
  if (known) return known
  const loading = loadAndKeep(type).finally(() => running.delete(type))
  running.set(type, loading)
  return loading
}

/** What still has no label gets it once the service can be reached again. */
const missing = shallowReactive(new Set<string>())
network.on('return', () => quietly(() => missing.forEach(getDictByType)))

const loadAnew = async (type: string) => await load(type) ?? []
const cached = (type: string) => () => getDictByType(type)

export const dictUtil = {
  getDictByType,
  /** What is here already, and follows once more comes. */
  getCachedDict: (type: string) => cache.get(type),
  /** Always asks the server. */
  getDictByType1: loadAnew,
  clearDictCache: (type?: string) => void (type ? cache.delete(type) : cache.clear()),
  clearAllDictCache: () => cache.clear(),
  hasDictCache: (type: string) => cache.has(type),
  isAwaited: (type: string) => !cache.has(type) && !missing.has(type),
  getCachedDictTypes: () => [...cache.keys()],

  /** The label of a value, number or text. There is none until the type has come, which this asks for. */
  findLabel(type: string, value: unknown) {
    if (!cache.has(type)) void getDictByType(type)
    return cache.get(type)?.find(({ dictValue }) => dictValue === String(value))?.dictLabel
  },
  /** In words also for a value without a label. */
  dictTranslate: (type: string, value: unknown) =>
    dictUtil.findLabel(type, value) ?? (running.has(type) ? '' : cache.get(type)?.length ? '未知' : '未获取字典列表'),

  async getCommonlyUsedDict() {
    await picturesInView()
    const types = ['yes_no', 'identity_dict', 'approval_status', 'badge_type', 'snapshot_status', 'venue_type_vouchers', 'venue_type_hour']
    types.forEach(getDictByType)
  },

  getRepairTypeDict: cached('repair_type'),
  cardOrderCancel: cached('service_package_cancel_reason'),
  serviceOrderCancel: cached('service_order_cancel_reason'),
  appointmentOrder: cached('appointment_order_refund_reason'),
  package_order: cached('package_order_refund_reason'),
  priceDifference: cached('price_difference_reason'),
  getFeedbackTypeRDict: cached('feedback_type'),
  getFeedbackTypeDict: cached('feedback_show_type'),
  getRentalTypeDict: cached('rental_category_type'),
  getBadgeTypeDict: cached('badge_type'),
  getRepairProgressDict: cached('repair_progress'),
  getRepairMethodDict: cached('repair_method'),
  getRentalBorrowStatusDict: cached('rental_borrow_status'),
  getYesNoDict: cached('yes_no'),
  getIdentityDict: cached('identity_dict'),
  getApprovalStatusDict: cached('approval_status'),
  commentTag: () => loadAnew('service_comment_tag'),
  getNeighborhoodFeedbackTypeDict: cached('neighborhood_feedback_type'),
  getSnapshotStatusDict: cached('snapshot_status'),
  getVenueVoucherTypeDict: cached('venue_type_vouchers'),
  getVenueHourTypeDict: cached('venue_type_hour'),
}
