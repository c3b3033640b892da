/*
 * Describes the one call that takes a text to be spoken.
 */
import type { Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /tts/text': { query: { text: 'text' } },
}
