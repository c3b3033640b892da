/*
 * Fetches the entries of one dictionary from the server on every call; keeping them is left to
 * `dictUtil`.
 */
import { requestList } from './request'

export interface DictItem {
  dictValue: string
  dictLabel: string
  dictType: string
  dictSort: number
  listClass: string
}

export const fetchDictByType = (params: { dictType: string }) =>
  requestList<DictItem>({ url: '/getAllDictByDictType', params })
