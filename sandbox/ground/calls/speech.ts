import type { Calls } from '../../listen.ts'

export const calls: Calls = {
  'GET /tts/text': { query: { text: 'text' } },
}
