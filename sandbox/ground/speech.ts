/*
 * Speaks a text by joining recorded words from the `voice` folder. Numbers are first spelled out
 * in Chinese, then the text is searched for words that have a recording, and their sound is put
 * behind a single header. Parts without a recording are skipped.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Sandbox } from '../http.ts'

const folder = join(dirname(fileURLToPath(import.meta.url)), 'voice')
/**
 * Joining works only if each recording has a header of exactly this length and the same sound
 * format.
 */
const headerLength = 44
const digits = [...'零一二三四五六七八九']

/**
 * 1050 first becomes 一千零五十零, and without the last zero 一千零五十. "12.50" becomes 十二点五. The whole part
 * may have up to eight digits.
 */
function sayNumber(text: string) {
  const [whole, decimals = ''] = String(Number(text)).split('.')
  const wholeText = [...whole].map((digit, index) => {
    const place = whole.length - 1 - index
    return digits[Number(digit)] + (digit === '0' ? '' : ['', '十', '百', '千'][place % 4]) + (place === 4 ? '万' : '')
  }).join('').replace(/零+/g, '零').replace(/零(?=万|$)/g, '').replace(/^一十/, '十')
  return (wholeText || '零') + (decimals && `点${[...decimals].map(digit => digits[Number(digit)]).join('')}`)
}

export function speech({ get }: Sandbox) {
  // Longer words come first, since the pattern takes the first word that fits.
  const words = readdirSync(folder).map(file => file.replace('.wav', '')).sort((a, b) => b.length - a.length)
  const pattern = new RegExp(words.join('|'), 'g')
  const readRecording = (word: string) => readFileSync(join(folder, `${word}.wav`))

  get('/tts/text', ({ query }) => {
    const text = query.text.replace(/\d+(\.\d+)?/g, sayNumber)
    // The fallback also ensures that there is a first recording to take the header from.
    const spoken = (text.match(pattern) ?? ['到账']).map(readRecording)
    const sound = Buffer.concat([spoken[0].subarray(0, headerLength), ...spoken.map(word => word.subarray(headerLength))])
    // The header contains the length of the rest of the file, and the length of the sound.
    sound.writeUInt32LE(sound.length - 8, 4)
    sound.writeUInt32LE(sound.length - headerLength, 40)
    return new Response(sound, { headers: { 'Content-Type': 'audio/wav' } })
  })
}
