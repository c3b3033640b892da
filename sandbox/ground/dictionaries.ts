/*
 * Holds the labels for coded values, one table for each dictionary type, and answers requests for
 * one type at a time. Each world has its own set, which features extend while they are set up; the
 * call reads it at request time, so it also finds labels that were added later.
 */
import type { DictItem } from '../../src/api/dictionary.ts'
import type { Sandbox } from '../http.ts'
import { perWorld } from '../world.ts'

/** Features add their labels with `Object.assign(dictionariesOf(world), { … })`. */
export const dictionariesOf = perWorld((): Record<string, Record<string, string>> => ({
  yes_no: { 1: '是', 0: '否' },
  identity_dict: { 1: '业主', 2: '租户', 3: '亲友' },
  approval_status: { 0: '待审核', 1: '已通过', 2: '已驳回' },
  address_title: { 1: '先生', 2: '女士' },
  address_label: { 1: '家', 2: '公司', 3: '学校', 4: '父母家' },
  badge_type: { 1: '热门', 2: '新上线', 3: '优惠' },
  snapshot_status: { 0: '待处理', 1: '处理中', 2: '已处理' },
  service_order_cancel_reason: { 1: '临时有事', 2: '地址或时间填错了', 3: '找到了更合适的服务', 4: '其他' },
  service_comment_tag: { 1: '准时到达', 2: '服务专业', 3: '态度友好', 4: '收费合理', 5: '清洁到位', 6: '迟到', 7: '沟通不畅' },
  price_difference_reason: { 1: '服务面积增加', 2: '更换配件', 3: '增加服务项目', 4: '其他' },
  appointment_order_refund_reason: { 1: '服务人员未到', 2: '对服务不满意', 3: '重复付款', 4: '其他' },
}))

export function dictionary({ world, get }: Sandbox) {
  // An unknown type gives an empty list, not an error. `dictSort` is the position in the table:
  // JavaScript puts whole-number keys in ascending order, however they were written, and leaves
  // other keys in the order they were added.
  get('/getAllDictByDictType', ({ query: { dictType } }) =>
    Object.entries(dictionariesOf(world)[dictType] ?? {}).map(([dictValue, dictLabel], dictSort): DictItem =>
      ({ dictValue, dictLabel, dictType, dictSort, listClass: '' })))
}
