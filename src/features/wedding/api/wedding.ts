/*
 * Reads the wedding service of a community and the works shown there, and stores the user's
 * favorites and appointments. Each function makes one call below the shared `url`, and the
 * `request…` helper it uses determines the shape of its result. Most answers are handed on as the
 * helper gives them. Only the favorite check and the list of appointments are converted here
 * first.
 */
import { request, requestData, requestPage, requestRecord, type PageRequest } from '@/api/request'
import { asFlag } from '@/utils/answer'

export interface WeddingConfig {
  id: string
  carouselImageUrl?: string
  remark?: string
  contactPhone?: string
  wechat?: string
  communityLongitude?: number | string
  communityLatitude?: number | string
  communityName?: string
  address?: string
}

/** A wedding that the service has arranged before. */
export interface WeddingWork {
  id: string
  configId?: string
  workName?: string
  carouselImageUrl?: string
  coverImage?: string
  description?: string
  content?: string
}

interface WeddingFavorite {
  id: string
  workId: string
  workName?: string
  carouselImageUrl?: string
}

export interface WeddingAppointment {
  id?: string
  orderNo?: string
  /** "pending", "following" or "completed". */
  orderStatus?: string
  workName?: string
  /**
   * Both ids must be present but may be `null`, so a caller has to say explicitly that an
   * appointment belongs to no work.
   */
  configId: string | null
  workId: string | null
  customerName: string
  sex: string
  customerPhone: string
  appointmentDate: string
  /** The page from which the user came: "direct" is the home page of weddings, "work_consult" the page of an earlier wedding. */
  orderSource: string
  remark: string
}

const url = '/app/wedding'

/** The server expects this value when works are listed. */
const configStatus = '1'

export const getWeddingCommunityConfig = (communityId: string) =>
  requestData<WeddingConfig>({ url: `${url}/communityConfig`, params: { communityId } })
/**
 * `configStatus` comes after the spread, so a value of the same name in `params` can't replace it.
 */
export const listWeddingWorks = (params: PageRequest & { communityId: string }) =>
  requestPage<WeddingWork>({ url: `${url}/work/list`, params: { ...params, configStatus } })
export const getWeddingWorkDetail = (id: string) => requestRecord<WeddingWork>({ url: `${url}/work/detail`, params: { id } })
export const checkWeddingFavorite = async (workId: string) =>
  asFlag(await requestData({ url: `${url}/favorite/check`, params: { workId } }))
export const toggleWeddingFavorite = (data: { communityId: string, workId: string }) =>
  requestRecord<{ isFavorite: boolean }>({ url: `${url}/favorite/toggle`, method: 'post', data })
export const listWeddingFavorites = (params: PageRequest) => requestPage<WeddingFavorite>({ url: `${url}/favorite/list`, params })
export const submitWeddingAppointment = (data: WeddingAppointment) =>
  request({ url: `${url}/appointment/submit`, method: 'post', data })
export async function listMyWeddingAppointments(params: PageRequest) {
  const { rows, ...answer } = await requestPage<WeddingAppointment>({ url: `${url}/appointment/myList`, params })
  // An `id` that is missing or `null` is replaced by the order number, while an empty text stays.
  // The other parts of the page, held in `answer`, are returned unchanged.
  return { ...answer, rows: rows.map(row => ({ ...row, id: row.id ?? row.orderNo })) }
}
