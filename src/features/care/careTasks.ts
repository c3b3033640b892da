import { canSimulate } from '@/platform/service'
import { phoneRecords, type PhoneRecord } from './phoneRecords'

export interface Visit {
  title: string
  time: string
  text: string
  photos: string[]
}

/** With "phone", the value is a phone number, and `name` is the name of its owner. */
export type Fact = [label: string, value: string | undefined, tone?: 'phone', name?: string]

/** `atHome` means in the family's home, and `atCentre` in a group at the community centre. */
export const careMethods = { atHome: 1, atCentre: 2 }

/** This type leaves out the person's illnesses, because only the family and the manager may see them. */
export interface CareTask extends PhoneRecord {
  /** One of `careMethods`. */
  careMethod?: number
  contactName: string
  phone: string
  careTime: string
  address?: string
  pickUpAddress?: string
  dropOffAddress?: string
  /** The ages of all cared persons, joined by commas. */
  caredPersonAge?: string
  childPhoto?: string
  remark?: string
  needs?: Fact[]
  price?: number
  acceptTime?: string
  completeTime?: string
  visits?: Visit[]
}

type Sample = [
  careMethod: number, contactName: string, day: string, hours: string, address: string, ages: string, price: number, remark: string,
  accepted?: string, completed?: string,
]

const { atHome, atCentre } = careMethods
const samples: Sample[] = [
  [atHome, '李女士', '15', '14:00-17:00', '杭州市滨江区滨江花园2幢601室', '5,7', 180, '请陪老大写作业'],
  [atCentre, '王先生', '16', '09:00-11:00', '杭州市滨江区春江社区活动中心', '6', 90, '喜欢画画，可以参加集体活动'],
  [atHome, '陈女士', '14', '13:00-16:00', '杭州市滨江区春江名苑3幢502室', '4,8', 180, '老二要午睡', '2025-03-13 18:20'],
  [atCentre, '赵先生', '14', '08:30-13:30', '杭州市滨江区滨江社区活动中心', '5,6,9', 300, '中午需要一顿饭', '2025-03-13 19:05'],
  [atHome, '孙女士', '10', '15:00-17:00', '杭州市滨江区滨江花园7幢301室', '7', 120, '作业写完可以下楼玩', '2025-03-09 12:10', '2025-03-10 17:30'],
  [atCentre, '周先生', '09', '09:00-17:00', '杭州市滨江区春江社区活动中心', '4,6,8', 480, '带了换洗衣服', '2025-03-08 20:00', '2025-03-09 17:30'],
  [atHome, '吴女士', '08', '14:00-17:00', '杭州市滨江区滨江花园1幢1004室', '5,9', 180, '请准备一点水果', '2025-03-07 10:40', '2025-03-08 17:30'],
  [atHome, '郑女士', '07', '13:00-18:00', '杭州市滨江区春江名苑5幢702室', '6,8', 300, '多做户外活动', '2025-03-06 21:15', '2025-03-07 18:30'],
]

const taskSamples = () => samples.map((
  [careMethod, contactName, day, hours, address, caredPersonAge, price, remark, acceptTime, completeTime], index,
): CareTask => ({
  id: `CA2025010100${index + 1}`, status: completeTime ? 'completed' : acceptTime ? 'processing' : 'pending',
  careMethod, contactName, phone: `139****007${index}`, careTime: `2025-03-${day} ${hours}`, address, caredPersonAge, price, remark,
  createTime: `2025-03-0${Math.min(5, Number(day) - 3)} 09:3${index}`, ...(acceptTime && { acceptTime }),
  ...(completeTime && { completeTime }),
}))

export const careTasks = phoneRecords<CareTask>('childAcceptServices', 'CA', canSimulate && taskSamples)
