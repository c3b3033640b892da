import { requestList } from '@/api/request'

export interface KnowledgeMenuMatch {
  menuName?: string
  /** Empty if the service isn't available yet. */
  redirectUrl?: string
}

export const searchKnowledgeMenus = (query: string) => requestList<KnowledgeMenuMatch>({
  url: '/app/agent/knowledgeMenuSearch', method: 'post', data: { query, maxResults: 10 },
})
