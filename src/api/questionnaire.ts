import type { PageRequest } from '@/composables/usePagedRows'
import { requestPage } from './request'

export interface Questionnaire {
  id: string | number
  title: string
  description?: string
  coverImageUrl?: string
  /** The page, outside the app, on which it is answered. */
  jumpUrl: string
}

export const listQuestionnaires = (params: PageRequest & { communityId: string | number, enabled?: 'Y' }) =>
  requestPage<Questionnaire>({ url: '/app/communityQuestionnaire/list', params })
