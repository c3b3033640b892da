import { shallowReactive } from 'vue'
import { awaitPictures } from '@/platform/firstPictures'
import { network } from '@/platform/network'
import { fetchDictByType, type DictItem } from './dictionary'
import { quietly } from './request'

/** All dictionaries that have loaded since the app started. The labels on the screen update when a dictionary arrives. */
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

/** Calls in progress. Parts of a page that need the same dictionary share one call. */
const running = new Map<string, Promise<DictItem[]>>()

async function getDictByType(type: string) {
  const known = cache.get(type) ?? running.get(type)
  if (known) return known
  const loading = loadAndKeep(type).finally(() => running.delete(type))
  running.set(type, loading)
  return loading
}

/** Dictionaries that couldn't be loaded. The app tries again when the server can be reached again. */
const missing = shallowReactive(new Set<string>())
network.on('return', () => quietly(() => missing.forEach(getDictByType)))

const loadAnew = async (type: string) => await load(type) ?? []
const cached = (type: string) => () => getDictByType(type)

export const dictUtil = {
  getDictByType,
  /** Returns the dictionary if it is loaded. In a template, the result changes when it arrives. */
  getCachedDict: (type: string) => cache.get(type),
  /** Loads the dictionary from the server, even if it is already in the app. */
  getDictByType1: loadAnew,
  clearDictCache: (type?: string) => void (type ? cache.delete(type) : cache.clear()),
  clearAllDictCache: () => cache.clear(),
  hasDictCache: (type: string) => cache.has(type),
  /** Returns false if the dictionary is loaded or couldn't be loaded. */
  isLoading: (type: string) => !cache.has(type) && !missing.has(type),
  getCachedDictTypes: () => [...cache.keys()],

  /** Returns the label of a value, or nothing while the dictionary is loading. */
  findLabel(type: string, value: unknown) {
    if (!cache.has(type)) void getDictByType(type)
    return cache.get(type)?.find(({ dictValue }) => dictValue === String(value))?.dictLabel
  },
  /** Like `findLabel`, with a text for values that have no label. */
  dictTranslate: (type: string, value: unknown) =>
    dictUtil.findLabel(type, value) ?? (running.has(type) ? '' : cache.get(type)?.length ? '未知' : '未获取字典列表'),

  /** Loads the dictionaries that many pages need, after the pictures on the screen. */
  async getCommonlyUsedDict() {
    await awaitPictures()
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
