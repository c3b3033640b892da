import type { Calls } from '../../listen.ts'

export const calls: Calls = {
  'POST /app/agent/knowledgeMenuSearch': { body: { query: 'text', maxResults: 'number' }, answer: 'menuName redirectUrl' },
}
