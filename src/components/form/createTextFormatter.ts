import { digitsIn } from '@/utils/typedNumbers'

/**
 * Finds what has been added to `before` at once, or has taken the place of a part of it. If digits repeat, several texts are possible, and
 * the result has all of them.
 */
function findAdded(text: string, before: string) {
  function findInPlaceOf(letters: number) {
    // Most people add something at the end, so this place comes first.
    const places = Array.from({ length: before.length - letters + 1 }, (_, place) => place).reverse()
    return places.filter(place => text.startsWith(before.slice(0, place)) && text.slice(place).endsWith(before.slice(place + letters)))
      .map(place => text.slice(place, text.length - before.length + place + letters))
  }
  const added = findInPlaceOf(0)
  return added.length ? added : [...before].flatMap((_, index) => findInPlaceOf(index + 1))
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
  const cleaned = clean(typed)
  const isOneLetter = typed.length === before.length + 1
  // If the user has typed "12", some keyboards add the whole code behind it: "12123456". Others add only the rest, which is no whole entry.
  const standsBesideOld = cleaned.length > length || cleaned.startsWith(before + before)
  const whole = findWhole && !isOneLetter && [...standsBesideOld ? findAdded(typed, before) : [], typed].map(findWhole).find(Boolean)
  const text = whole || cleaned
  return text.length > length && before.length === length ? before : text.slice(0, length)
}

/** Finds the code in a message such as "尾号8812的用户，验证码1234，5分钟内有效". Codes have four or six digits. */
function findSmsCode(text: string) {
  if (!/\p{L}/u.test(text)) return /^(\d{4}|\d{6})$/.exec(digitsIn(text))?.[0]
  const found = /码[^\d，,。；;]*(\d{6}|\d{4})(?!\d)/.exec(text) ?? /(?:^|\D)(\d{6}|\d{4})(?!\d)/.exec(text)
  return found?.[1]
}

export const createSmsCodeFormatter = (length: number, readValue: () => unknown) =>
  createTextFormatter(digitsIn, length, readValue, findSmsCode)
