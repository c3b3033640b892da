/*
 * Downloads the speech for a text; the text is URL-encoded, so characters such as & stay inside
 * it.
 */
import { envConfig } from '@/envConfig'
import { download } from '@/platform/http'
import { token } from './token'

export const getSpeech = (text: string, signal?: AbortSignal) => download(
  `${envConfig.BASE_URL}tts/text?text=${encodeURIComponent(text)}`,
  { [envConfig.TOKEN_NAME]: token.value && envConfig.TOKEN_PREFIX + token.value },
  signal,
)
