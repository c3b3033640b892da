/**
 * Builds the list of sample notices from short tuples. Ids and read marks aren't written in the
 * tuples but follow from the position, so the order of the list matters: it runs from the newest
 * notice to the oldest.
 */
export interface SampleNotice {
  id: number
  type: 'system' | 'personal'
  title: string
  content: string
  time: string
  isRead: boolean
}

type Sample = [type: SampleNotice['type'], time: string, title: string, content: string]

const samples: Sample[] = [
  ['system', '2025-09-26 10:00:00', '国庆假期服务安排',
    '10 月 1 日至 7 日物业服务中心每天 9:00 至 17:00 值班，报修和门禁 24 小时有人接听。'],
  ['system', '2025-09-15 16:20:00', '门禁系统升级',
    '9 月 18 日 22:00 起升级单元门禁，约一小时。期间请使用门禁卡，手机开门暂停。'],
  ['system', '2025-08-25 09:10:00', '绿化养护通知',
    '本周三、周四修剪 2 至 5 幢之间的乔木，请勿在树下停车，带孩子绕行中心步道。'],
  ['system', '2025-08-12 09:00:00', '三季度物业费缴纳提醒',
    '三季度物业费请在 8 月 31 日前缴清，可在“物业服务”里在线支付并查看明细。'],
  ['personal', '2025-07-16 11:30:00', '车位租约即将到期',
    '您租用的地下车位 B2-117 将于 7 月 31 日到期，续租请提前到服务中心办理。'],
  ['system', '2025-06-18 15:00:00', '停水通知',
    '因市政管网检修，6 月 20 日 13:00 至 17:00 全小区停水，请提前储水。'],
  ['personal', '2025-05-09 17:42:00', '报修已完成',
    '您报修的厨房水槽漏水已处理完毕，维修师傅更换了密封圈，保修三个月。'],
  ['system', '2025-04-20 10:15:00', '电梯维保通知',
    '4 月 22 日 9:00 至 11:00 逐台保养各单元电梯，出行请留意楼层提示。'],
  ['personal', '2025-03-07 19:05:00', '访客申请已通过',
    '您为李女士登记的来访已通过，3 月 8 日全天有效，到访时出示通行证即可。'],
  ['personal', '2025-01-12 14:00:00', '邀您参加邻里新春茶话会',
    '1 月 18 日下午两点，邻里中心二楼，写春联、包汤圆，带上家人一起来。'],
]

/**
 * The ten samples get the ids 10 down to 1, and the first four, at index 0 to 3, are unread. A
 * notice added at the top leaves the other ids as they are, but turns the fourth of the old ones
 * into a read one.
 */
export const sampleNotices = samples.map(([type, time, title, content], index): SampleNotice =>
  ({ id: samples.length - index, type, title, content, time, isRead: index > 3 }))
