import { requestList } from '@/api/request'

/** A service that fits what the user has asked for. */
export interface KnowledgeMenuMatch {
  menuName?: string
  /** The page of the service. It is empty while the service isn't open yet. */
  redirectUrl?: string
}

export const searchKnowledgeMenus = (query: string) => requestList<KnowledgeMenuMatch>({
  url: '/app/agent/knowledgeMenuSearch', method: 'post', data: { query, maxResults: 10 },
})
