import { requestList } from './request'

/** An entry of a server dictionary. */
export interface DictItem {
  dictValue: string
  dictLabel: string
  dictType: string
  dictSort: number
  listClass: string
}

export const fetchDictByType = (params: { dictType: string }) =>
  requestList<DictItem>({ url: '/getAllDictByDictType', params })
