import { path, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { splitList } from '@/utils/shapes'

export interface HealthyDiet {
  id: string
  title: string
  /** The address of a picture, a list of addresses, or several addresses joined by commas. */
  dietItemsPicUrl: string | string[]
  createTime: string
  content: string
}

export const listHealthyDiet = (page: PageRequest) =>
  requestPage<HealthyDiet>({ url: '/app/healthyDiet/list', params: page })

export const getHealthyDiet = (id: string) => requestRecord<HealthyDiet>({ url: path`/app/healthyDiet/${id}` })

export const dietPictures = ({ dietItemsPicUrl }: HealthyDiet) =>
  [dietItemsPicUrl].flat().flatMap(splitList)
