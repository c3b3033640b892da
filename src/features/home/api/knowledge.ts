import { requestList } from '@/api/request'

/** A service that answers a question in plain words. */
export interface KnowledgeMenuMatch {
  menuName?: string
  /** A page of the app; empty while the service isn't open. */
  redirectUrl?: string
}

export const searchKnowledgeMenus = (query: string) => requestList<KnowledgeMenuMatch>({
  url: '/app/agent/knowledgeMenuSearch', method: 'post', data: { query, maxResults: 10 },
})
