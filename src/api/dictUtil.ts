/*
 * Loads the server's dictionaries, keeps them for the whole app and finds the label of a value.
 * `getDictByType` looks in `cache`, then in `running`, and only then calls the server; the outcome
 * lands in `cache` or `missing`. Both are reactive, so a template that asked for a label too early
 * is drawn again once the dictionary is there.
 */
import { shallowReactive } from 'vue'
import { awaitPictures } from '@/platform/firstPictures'
import { network } from '@/platform/network'
import { fetchDictByType, type DictItem } from './dictionary'
import { isCancelledCall, isUnanswered } from './failures'

const cache = shallowReactive(new Map<string, DictItem[]>())

function reportFailure(type: string, error: unknown): DictItem[] {
  console.error(`获取字典类型 [${type}] 失败:`, error)
  return []
}

/**
 * Never rejects: a failure gives an empty list, which isn't cached, so a later call tries again.
 */
async function loadAndKeep(type: string) {
  try {
    const items = await fetchDictByType({ dictType: type })
    cache.set(type, items)
    missing.delete(type)
    return items
  } catch (error) {
    // A cancelled call counts as unanswered too, but says nothing about the connection, so it is
    // noted as refused.
    missing.set(type, isUnanswered(error) && !isCancelledCall(error) ? 'unreachable' : 'refused')
    return reportFailure(type, error)
  }
}

/**
 * Loads that haven't ended, so that simultaneous calls for a type share one request.
 */
const running = new Map<string, Promise<DictItem[]>>()

async function getDictByType(type: string) {
  const known = cache.get(type) ?? running.get(type)
  if (known) return known
  // `cache` is filled before `running` is cleared, so no call in between can start a second load.
  const loading = loadAndKeep(type).finally(() => running.delete(type))
  running.set(type, loading)
  return loading
}

/**
 * Types whose last load failed, until one succeeds. The functions above may use it because they
 * run only after the module has been set up.
 */
const missing = shallowReactive(new Map<string, 'unreachable' | 'refused'>())
network.on('return', () => [...missing.keys()].forEach(getDictByType))

/**
 * Neither reads nor fills the cache, and a failure isn't noted in `missing`.
 */
const loadAnew = (dictType: string) => fetchDictByType({ dictType }).catch(error => reportFailure(dictType, error))
const cached = (type: string) => () => getDictByType(type)

export const dictUtil = {
  getDictByType,
  getCachedDict: (type: string) => cache.get(type),
  /** Loads the dictionary from the server, even if it is already in the app. */
  getDictByType1: loadAnew,
  // Without a type, this empties the whole cache. A load that is still running fills its entry
  // afterwards.
  clearDictCache: (type?: string) => void (type ? cache.delete(type) : cache.clear()),
  clearAllDictCache: () => cache.clear(),
  hasDictCache: (type: string) => cache.has(type),
  /** If the server can't be reached, the dictionary loads as soon as it is back. Only after a refusal must the caller try again. */
  isRefused: (type: string) => missing.get(type) === 'refused',
  // Also true before anybody has asked for the type.
  isLoading: (type: string) => !cache.has(type) && !missing.has(type),
  getCachedDictTypes: () => [...cache.keys()],

  // A lookup starts the load itself, except after "unreachable", when the network's return does
  // that. Values are compared as texts, so 1 finds "1".
  findLabel(type: string, value: unknown) {
    if (!cache.has(type) && missing.get(type) !== 'unreachable') void getDictByType(type)
    return cache.get(type)?.find(({ dictValue }) => dictValue === String(value))?.dictLabel
  },
  // Without a label, the text is empty during a load, "未知" if the loaded list lacks the value, and
  // "未获取字典列表" if there is no list or an empty one.
  dictTranslate: (type: string, value: unknown) =>
    dictUtil.findLabel(type, value) ?? (running.has(type) ? '' : cache.get(type)?.length ? '未知' : '未获取字典列表'),

  async getCommonlyUsedDict() {
    await awaitPictures()
    const types = ['yes_no', 'identity_dict', 'approval_status', 'badge_type', 'snapshot_status', 'venue_type_vouchers', 'venue_type_hour']
    // The loads aren't awaited, so the promise resolves when they have started, not when the
    // dictionaries are there.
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
