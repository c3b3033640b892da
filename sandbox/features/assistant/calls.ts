/*
 * Declares the menu search: a question in, menu names and routes out.
 */
import type { Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'POST /app/agent/knowledgeMenuSearch': { body: { query: 'text', maxResults: 'number' }, answer: 'menuName redirectUrl' },
}
