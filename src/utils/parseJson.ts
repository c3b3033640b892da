const longNumber = /^-?\d{16,}$/
/** Matches the texts and the numbers in JSON. It matches texts too, so that digits inside a text don't count as a number. */
const textsAndNumbers = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\d.eE+-]*/g

/** Like `JSON.parse`, but whole numbers of 16 digits or more become texts. They are ids, and JavaScript would round them. */
export function parseJson(text: string) {
  const mayHoldLongNumber = /[:[,]\s*-?\d{16}/.test(text)
  return JSON.parse(mayHoldLongNumber ? text.replace(textsAndNumbers, part => longNumber.test(part) ? `"${part}"` : part) : text)
}
