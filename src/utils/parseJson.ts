const longNumber = /^-?\d{16,}$/
/** Texts are matched as a whole, so that digits in them aren't taken for a number. */
const textsAndNumbers = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\d.eE+-]*/g

/** Like `JSON.parse`, but whole numbers of 16 digits or more become texts. They are ids, and JavaScript would round them. */
export function parseJson(text: string) {
  const mayHoldLongNumber = /[:[,]\s*-?\d{16}/.test(text)
  return JSON.parse(mayHoldLongNumber ? text.replace(textsAndNumbers, part => longNumber.test(part) ? `"${part}"` : part) : text)
}
