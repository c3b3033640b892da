import { countUserChange, type PageRequest } from '@/api/request'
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
  /** The id of the user who has made it. A sample has none. */
  userId?: string
}

/** Times in these records read "2025/3/1 09:05:00", and "2025-03-01 09:05" in samples. */
export const momentFormat = 'YYYY/M/D HH:mm:ss'
export const momentNow = () => formatDateTime(undefined, momentFormat)

/**
 * Returns whether the user still has to phone somebody about this record, as only this phone knows of it. After the day of the
 * service it is too late for that. Some records have no time.
 */
export const mustBeTold = ({ status }: PhoneRecord, time = '') => status === 'pending' && !dayjs(time).isBefore(dayjs(), 'day')

const isOwn = ({ userId }: PhoneRecord) => !userId || userId === store.userInfo.userId

export const isSample = ({ userId }: Pick<PhoneRecord, 'userId'>) => !userId
/** The notice on the pages of samples. Their buttons only show it, too. */
export const careNotice = `${sampleNotice}，操作不会生效`
/** Returns the real records, or the samples if there are none. Samples show what a page is for. */
export function realOrSamples<Row extends Pick<PhoneRecord, 'userId'>>(rows: Row[]) {
  const real = rows.filter(row => !isSample(row))
  return real.length ? real : rows
}

/** Returns one page of a whole list. */
export const pageOf = <Row>(rows: Row[], { pageNum, pageSize }: PageRequest) => rows.slice((pageNum - 1) * pageSize, pageNum * pageSize)

/** Records that only this phone keeps, the newest first. Each user of the phone sees their own. */
export function phoneRecords<Kept extends PhoneRecord>(key: string, prefix: string, samples: false | (() => Kept[])) {
  const listAll = () => asList<Kept>(getStorage(key))
  const listOwn = () => realOrSamples(listAll().filter(isOwn))

  /** Writes the records to the phone. The user is told if there is no room for them. */
  function storeRecords(records: Kept[], action: string) {
    try {
      keepStorage(key, records)
      // A list shows its new rows at once if the user has changed something. Without a call to the service nobody else counts that.
      countUserChange()
    } catch (error) {
      toast(`${action}失败：${(error as Error).message}`)
      throw error
    }
  }

  return {
    /** Lists the records of all users, for those who serve them. */
    listAll,
    listOwn,
    findOwn: (id?: string) => listAll().filter(isOwn).find(record => record.id === id),

    add(form: Omit<Kept, keyof PhoneRecord>) {
      const record = {
        ...deepClone(form), id: prefix + dayjs().valueOf(), status: 'pending', createTime: momentNow(), userId: store.userInfo.userId,
      } as Kept
      storeRecords([record, ...listAll()], '提交')
      return record
    },

    /** Returns nothing if the record is missing, or if its status is none of `from` any more. */
    update(id: string, fields: Partial<Kept>, from?: string[]) {
      const records = listAll()
      const index = records.findIndex(record => record.id === id)
      if (index < 0 || (from && !from.includes(records[index].status))) return
      records[index] = { ...records[index], ...fields }
      storeRecords(records, '操作')
      return records[index]
    },

    /** A build for real users has no samples: somebody could take an invented person for a real one. */
    addSamples: () => void (samples && !listAll().length && setStorage(key, samples())),
    firstSample: () => samples ? samples()[0] : undefined,
  }
}
