import { requestList } from '@/api/request'

/** A service that matches the user's search. */
export interface KnowledgeMenuMatch {
  menuName?: string
  /** The address of the service's page. It is empty if the service isn't available yet. */
  redirectUrl?: string
}

export const searchKnowledgeMenus = (query: string) => requestList<KnowledgeMenuMatch>({
  url: '/app/agent/knowledgeMenuSearch', method: 'post', data: { query, maxResults: 10 },
})
