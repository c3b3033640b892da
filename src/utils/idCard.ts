import dayjs from '../platform/dayjs.ts'

const weights = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]

function isDay(text: string) {
  const day = dayjs(text)
  return text >= '1900' && day.format('YYYYMMDD') === text && day.isBefore(dayjs())
}

export function isIdCardNumber(text: string) {
  if (!/^[1-9]\d{16}[\dXx]$/.test(text) || !isDay(text.slice(6, 14))) return false
  const sum = weights.reduce((sum, weight, index) => sum + weight * Number(text[index]), 0)
  return '10X98765432'[sum % 11] === text[17].toUpperCase()
}

export const typedIdNumber = (text: string) => text.normalize('NFKC').replace(/\s/g, '')

/** This value of the dictionary "id_card_type" is the Chinese identity card. All others are papers such as a passport. */
export const identityCardType = '0'
