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

/** Returns whether the user has to phone somebody about a record. After the day of the service (`time`), a call is useless. */
export const needsPhoneCall = ({ status }: PhoneRecord, time = '') => status === 'pending' && !dayjs(time).isBefore(dayjs(), 'day')

const isOwn = ({ userId }: PhoneRecord) => !userId || userId === store.userInfo.userId

export const isSample = ({ userId }: Pick<PhoneRecord, 'userId'>) => !userId
/** The notice on the page of a sample. Buttons that would change the sample show this notice instead. */
export const careSampleNotice = `${sampleNotice}，操作不会生效`
/** Returns the real records or, if there are none, the samples. Samples show what a page is for. */
export function realOrSamples<Row extends Pick<PhoneRecord, 'userId'>>(rows: Row[]) {
  const real = rows.filter(row => !isSample(row))
  return real.length ? real : rows
}

/** Cuts one page out of a whole list, as a server does. */
export const pageOf = <Row>(rows: Row[], { pageNum, pageSize }: PageRequest) => rows.slice((pageNum - 1) * pageSize, pageNum * pageSize)

/** Stores and lists records that exist only on this phone, the newest first. `listOwn` leaves out the records of other residents. */
export function phoneRecords<Row extends PhoneRecord>(key: string, prefix: string, samples: false | (() => Row[])) {
  const listAll = () => asList<Row>(getStorage(key))
  const listOwn = () => realOrSamples(listAll().filter(isOwn))

  /** Stores the records on the phone. If there is no room for them, the user sees a message. */
  function storeRecords(records: Row[], action: string) {
    try {
      setStorageOrThrow(key, records)
      // Lists reload after a change by the user. `request` reports only the changes that go to the server.
      countUserChange()
    } catch (error) {
      toast(`${action}失败：${(error as Error).message}`)
      throw error
    }
  }

  return {
    /** Lists the records of all users. Managers and carers work with the records of other users. */
    listAll,
    listOwn,
    findOwn: (id?: string) => listAll().filter(isOwn).find(record => record.id === id),

    add(form: Omit<Row, keyof PhoneRecord>) {
      const record = {
        ...deepClone(form), id: prefix + dayjs().valueOf(), status: 'pending', createTime: momentNow(), userId: store.userInfo.userId,
      } as Row
      storeRecords([record, ...listAll()], '提交')
      return record
    },

    /** Changes a record and returns it. Returns nothing if the record is missing, or if its status isn't in `allowedStatuses`. */
    update(id: string, fields: Partial<Row>, allowedStatuses?: string[]) {
      const records = listAll()
      const index = records.findIndex(record => record.id === id)
      if (index < 0 || (allowedStatuses && !allowedStatuses.includes(records[index].status))) return
      records[index] = { ...records[index], ...fields }
      storeRecords(records, '操作')
      return records[index]
    },

    /**
     * Adds samples if there are no records. The released app has no samples, because users could take an invented person for a real one.
     */
    addSamples: () => void (samples && !listAll().length && setStorage(key, samples())),
    firstSample: () => samples ? samples()[0] : undefined,
  }
}
