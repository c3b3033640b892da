import { countUserChange, type PageRequest } from '@/api/request'
import dayjs from '@/platform/dayjs'
import { toast } from '@/platform/dialogs'
import { getStorage, setStorageOrThrow, setStorage } from '@/platform/storage'
import { store } from '@/store'
import { formatDateTime } from '@/utils/dateTime'
import { sampleNotice } from '@/utils/sampleNotice'
import { asList, deepClone } from '@/utils/shapes'

export interface PhoneRecord {
  id: string
  status: string
  createTime: string
  /** The id of the user who has made the record. Samples have none. */
  userId?: string
}

/** The format of times in these records. Samples have times such as "2025-03-01 09:05" instead. */
export const momentFormat = 'YYYY/M/D HH:mm:ss'
export const momentNow = () => formatDateTime(undefined, momentFormat)

/**
 * Returns whether the user still has to phone somebody about this record, which is stored only on this phone. After the day of the service
 * a call is no longer of use. Some records have no time.
 */
export const mustBeTold = ({ status }: PhoneRecord, time = '') => status === 'pending' && !dayjs(time).isBefore(dayjs(), 'day')

const isOwn = ({ userId }: PhoneRecord) => !userId || userId === store.userInfo.userId

export const isSample = ({ userId }: Pick<PhoneRecord, 'userId'>) => !userId
/** The notice on pages with samples. The buttons there do nothing but show it, too. */
export const careNotice = `${sampleNotice}，操作不会生效`
/** Returns the real records, or the samples if there are none. Samples show what a page is for. */
export function realOrSamples<Row extends Pick<PhoneRecord, 'userId'>>(rows: Row[]) {
  const real = rows.filter(row => !isSample(row))
  return real.length ? real : rows
}

/** Returns one page of a whole list. */
export const pageOf = <Row>(rows: Row[], { pageNum, pageSize }: PageRequest) => rows.slice((pageNum - 1) * pageSize, pageNum * pageSize)

/** Records that are stored only on this phone, the newest first. If several people use the phone, each sees only their own. */
export function phoneRecords<Kept extends PhoneRecord>(key: string, prefix: string, samples: false | (() => Kept[])) {
  const listAll = () => asList<Kept>(getStorage(key))
  const listOwn = () => realOrSamples(listAll().filter(isOwn))

  /** Stores the records on the phone. If there is no room for them, the user sees a message. */
  function storeRecords(records: Kept[], action: string) {
    try {
      setStorageOrThrow(key, records)
      // Lists only show new rows at once if the user has changed something. Calls to the server are counted as changes, but nothing is
      // sent here. So this change is counted by hand.
      countUserChange()
    } catch (error) {
      toast(`${action}失败：${(error as Error).message}`)
      throw error
    }
  }

  return {
    /** Lists the records of all users. Managers and carers need them. */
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

    /** Changes a record. With `from`, its status must be one of these. Returns nothing if it isn't, or if the record is missing. */
    update(id: string, fields: Partial<Kept>, from?: string[]) {
      const records = listAll()
      const index = records.findIndex(record => record.id === id)
      if (index < 0 || (from && !from.includes(records[index].status))) return
      records[index] = { ...records[index], ...fields }
      storeRecords(records, '操作')
      return records[index]
    },

    /** Adds the samples. The app for real users has none, because somebody could take an invented person for a real one. */
    addSamples: () => void (samples && !listAll().length && setStorage(key, samples())),
    firstSample: () => samples ? samples()[0] : undefined,
  }
}
