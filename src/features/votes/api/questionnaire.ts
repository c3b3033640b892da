/*
 * Loads a community's questionnaires page by page; without `enabled: 'Y'` the request doesn't ask
 * for enabled ones only.
 */
import { requestPage, type PageRequest } from '@/api/request'

export interface Questionnaire {
  id: string
  title: string
  description?: string
  coverImageUrl?: string
  jumpUrl: string
}

export const listQuestionnaires = (params: PageRequest & { communityId: string, enabled?: 'Y' }) =>
  requestPage<Questionnaire>({ url: '/app/communityQuestionnaire/list', params })
