import { digitsIn } from '@/utils/typedNumbers'

/** The texts that the user may have added to `before`. Equal digits leave several possibilities. */
function findAdded(text: string, before: string) {
  const length = text.length - before.length
  return Array.from({ length: before.length + 1 }, (_, place) => text.slice(place, place + length))
    .filter((added, place) => text === before.slice(0, place) + added + before.slice(place))
}

/**
 * Cleans what the user types. A full field takes no more letters.
 * `findWhole` looks for a whole entry in what comes at once, such as a pasted message or a suggestion of the keyboard.
 * This entry takes the place of the old one.
 */
export const createTextFormatter = (
  clean: (text: string) => string, length: number, readValue: () => unknown, findWhole?: (text: string) => string | undefined,
) => (typed: string) => {
  const before = String(readValue() ?? '')
  const isOneLetter = typed.length === before.length + 1
  const whole = findWhole && !isOneLetter && [...findAdded(typed, before), typed].map(findWhole).find(Boolean)
  if (whole) return whole
  const text = clean(typed)
  return text.length > length && before.length === length ? before : text.slice(0, length)
}

/** This also finds the code in a message such as "验证码1234，5分钟内有效". */
export const createSmsCodeFormatter = (length: number, readValue: () => unknown) => createTextFormatter(
  digitsIn, length, readValue, text => text.split(/\D+/).find(digits => digits.length >= 4 && digits.length <= length),
)
