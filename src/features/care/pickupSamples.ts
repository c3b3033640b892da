/*
 * Builds invented pickup requests from a compact table, one row per request. How far a request has
 * got follows from which of the two times at the end of a row are present. The results have no
 * `userId`, which is what marks them as samples elsewhere.
 */
import dayjs from '@/platform/dayjs'
import { childPicture, statusEntry, type PickupRequest } from './pickups'

type Sample = [
  day: string, child: string, age: number, gender: string, school: string, grade: string, teacher: string, home: string, receiver: string,
  wish: string, received?: string, delivered?: string,
]

/**
 * The rows cover all three statuses: no time gives "pending", one gives "received", two give
 * "completed". The pending row comes first, because `firstSample` is shown as an open task.
 */
const samples: Sample[] = [
  ['2025-03-05', '果果', 7, '女', '滨江实验小学', '一年级', '张老师', '滨江花园2幢601室', '李女士', '请带一件外套'],
  ['2025-03-04', '乐乐', 9, '男', '春晓小学', '三年级', '王老师', '滨江花园6幢402室', '赵先生', '先在校门口等五分钟', '16:33'],
  ['2025-03-03', '朵朵', 6, '女', '江南实验学校', '一年级', '陈老师', '春江名苑1幢1103室', '孙女士', '书包请帮忙背', '16:32', '17:05'],
  ['2025-03-02', '阳阳', 10, '男', '闻涛小学', '四年级', '刘老师', '滨江花园9幢203室', '钱爷爷', '到家后打一个电话', '16:35', '17:09'],
  ['2025-03-01', '小米', 8, '女', '彩虹城小学', '二年级', '杨老师', '春江名苑4幢805室', '周奶奶', '放学后会饿，可以吃包里的点心', '16:34', '17:09'],
]

/**
 * Stays a function because this module and `pickups` import each other: `childPicture` and
 * `statusEntry` may not exist yet while the modules load.
 */
export const pickupSamples = () => samples.map((
  [day, name, age, gender, school, grade, teacher, home, receiver, requirements, received, delivered], index,
): PickupRequest => {
  const photo = childPicture(gender)
  // The evening before the pickup, with the index as last digit of the minute: the first row, for
  // 2025-03-05, gives 2025-03-04 20:10. This and the ids suit fewer than ten rows.
  const createTime = `${dayjs(day).subtract(1, 'day').format('YYYY-MM-DD')} 20:1${index}`
  // A missing time stays undefined, so the spreads below leave out its fields and its history
  // entry.
  const [receiveTime, completeTime] = [received, delivered].map(time => time && `${day} ${time}`)
  return {
    id: `PS2025030100${index + 1}`, status: delivered ? 'completed' : received ? 'received' : 'pending', createTime,
    childInfo: { name, age, gender, school, grade, class: `${index + 1}班`, photo },
    pickupInfo: { address: `${school}南门`, time: `${day} 16:30`, contact: teacher, phone: `139****005${index}` },
    dropoffInfo: { address: home, contact: receiver, phone: `139****006${index}` },
    requirements, agreement: true,
    statusHistory: [
      statusEntry('pending', createTime),
      ...(receiveTime ? [statusEntry('received', receiveTime, [photo])] : []),
      ...(completeTime ? [statusEntry('completed', completeTime, [photo])] : []),
    ],
    ...(receiveTime && { receiveTime, receivePhotos: [photo] }),
    ...(completeTime && { completeTime, completePhotos: [photo] }),
  }
})
