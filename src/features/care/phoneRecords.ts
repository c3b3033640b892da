import type { PageRequest } from '@/api/request'
import dayjs from '@/platform/dayjs'
import { toast } from '@/platform/dialogs'
import { getStorage, keepStorage, setStorage } from '@/platform/storage'
import { store } from '@/store'
import { formatDateTime } from '@/utils/dateTime'
import { sampleNotice } from '@/utils/sampleNotice'
import { asList, deepClone } from '@/utils/shapes'

export interface PhoneRecord {
  id: string
  status: string
  createTime: string
  /** Whose it is; samples belong to nobody. */
  userId?: string
}

/** A moment as these records keep it: "2025/3/1 09:05:00". Samples have it as "2025-03-01 09:05". */
export const momentFormat = 'YYYY/M/D HH:mm:ss'
export const now = () => formatDateTime(undefined, momentFormat)

/**
 * Nobody but this phone knows of it, and something could still come of it: on that day too, when somebody waits and wonders.
 * Some have no time.
 */
export const isUntold = ({ status }: PhoneRecord, time = '') => status === 'pending' && !dayjs(time).isBefore(dayjs(), 'day')

const isOwn = ({ userId }: PhoneRecord) => !userId || userId === store.userInfo.userId

export const isSample = ({ userId }: Pick<PhoneRecord, 'userId'>) => !userId
/** What their pages say, and their buttons in place of a success. */
export const careNotice = `${sampleNotice}，操作不会生效`
/** Samples show what a page is for, until there is something real. */
export function realOrSamples<Row extends Pick<PhoneRecord, 'userId'>>(rows: Row[]) {
  const real = rows.filter(row => !isSample(row))
  return real.length ? real : rows
}

/** Hands out a list that is all there, page by page. */
export const pageOf = <Row>(rows: Row[], { pageNum, pageSize }: PageRequest) => rows.slice((pageNum - 1) * pageSize, pageNum * pageSize)

/** Records of which the phone has the only copy, the newest first. Everybody who uses it sees their own. */
export function phoneRecords<Kept extends PhoneRecord>(key: string, prefix: string, samples: false | (() => Kept[])) {
  const all = () => asList<Kept>(getStorage(key))
  const own = () => realOrSamples(all().filter(isOwn))

  /** Whatever was to be written, the user hears that there was no room for it. */
  function keep(records: Kept[], action: string) {
    try {
      keepStorage(key, records)
    } catch (error) {
      toast(`${action}失败：${(error as Error).message}`)
      throw error
    }
  }

  return {
    /** Everybody's: for those who serve. */
    all,
    own,
    find: (id?: string) => all().filter(isOwn).find(record => record.id === id),

    add(form: Omit<Kept, keyof PhoneRecord>) {
      const record = {
        ...deepClone(form), id: prefix + dayjs().valueOf(), status: 'pending', createTime: now(), userId: store.userInfo.userId,
      } as Kept
      keep([record, ...all()], '提交')
      return record
    },

    /** Nothing when there is no such record, or it has moved on from where it was to be changed. */
    update(id: string, fields: Partial<Kept>, from?: string[]) {
      const records = all()
      const index = records.findIndex(record => record.id === id)
      if (index < 0 || (from && !from.includes(records[index].status))) return
      records[index] = { ...records[index], ...fields }
      keep(records, '操作')
      return records[index]
    },

    /** What is built for people has no samples: they could take somebody invented for real. */
    seed: () => void (samples && !all().length && setStorage(key, samples())),
    sample: () => samples ? samples()[0] : undefined,
  }
}
