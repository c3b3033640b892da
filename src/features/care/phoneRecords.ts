import type { PageRequest } from '@/api/request'
import { countNewRecord, countUserChange } from '@/api/userChanges'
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
  /** Samples have no `userId`. */
  userId?: string
}

/** Stored times have this format, but the times of samples look like "2025-03-01 09:05". */
export const momentFormat = 'YYYY/M/D HH:mm:ss'
export const momentNow = () => formatDateTime(undefined, momentFormat)

/** `time` is the time of the service. */
export const needsPhoneCall = ({ status }: PhoneRecord, time = '') => status === 'pending' && !dayjs(time).isBefore(dayjs(), 'day')

const isOwn = ({ userId }: PhoneRecord) => !userId || userId === store.userInfo.userId

export const isSample = ({ userId }: Pick<PhoneRecord, 'userId'>) => !userId
export const careSampleNotice = `${sampleNotice}，操作不会生效`
export function realOrSamples<Row extends Pick<PhoneRecord, 'userId'>>(rows: Row[]) {
  const real = rows.filter(row => !isSample(row))
  return real.length ? real : rows
}

export const pageOf = <Row>(rows: Row[], { pageNum, pageSize }: PageRequest) => rows.slice((pageNum - 1) * pageSize, pageNum * pageSize)

/** Stores records only on this phone, the newest first. */
export function phoneRecords<Row extends PhoneRecord>(key: string, prefix: string, samples: false | (() => Row[])) {
  const listAll = () => asList<Row>(getStorage(key))
  const listOwn = () => realOrSamples(listAll().filter(isOwn))

  function storeRecords(records: Row[], action: string) {
    try {
      setStorageOrThrow(key, records)
      // Tells lists to reload. For changes that go to the server, `request` does this.
      countUserChange()
    } catch (error) {
      toast(`${action}失败：${(error as Error).message}`)
      throw error
    }
  }

  return {
    listAll,
    listOwn,
    findOwn: (id?: string) => listAll().filter(isOwn).find(record => record.id === id),

    add(form: Omit<Row, keyof PhoneRecord>) {
      const record = {
        ...deepClone(form), id: prefix + dayjs().valueOf(), status: 'pending', createTime: momentNow(), userId: store.userInfo.userId,
      } as Row
      storeRecords([record, ...listAll()], '提交')
      countNewRecord()
      return record
    },

    /** Returns nothing if the record is missing, or if its status isn't in `allowedStatuses`. */
    update(id: string, fields: Partial<Row>, allowedStatuses?: string[]) {
      const records = listAll()
      const index = records.findIndex(record => record.id === id)
      if (index < 0 || (allowedStatuses && !allowedStatuses.includes(records[index].status))) return
      records[index] = { ...records[index], ...fields }
      storeRecords(records, '操作')
      return records[index]
    },

    /** The released app has no samples, because users could take an invented person for a real one. */
    addSamples: () => void (samples && !listAll().length && setStorage(key, samples())),
    firstSample: () => samples ? samples()[0] : undefined,
  }
}
