import { request } from './request'

/** An entry of a server dictionary. */
export interface DictItem {
  dictValue: string
  dictLabel: string
  dictType: string
  dictSort: number
  listClass: string
}

export const fetchDictByType = (params: { dictType: string }) =>
  request<DictItem[] | undefined>({ url: '/getAllDictByDictType', params })
