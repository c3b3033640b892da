const longNumber = /^-?\d{16,}$/
/** Texts are matched whole, so that no digits in them count as a number. */
const textsAndNumbers = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\d.eE+-]*/g

/** Like `JSON.parse`, but a whole number of 16 digits or more becomes a text: JavaScript would round it, and it is somebody's id. */
export function parseJson(text: string) {
  const mayHoldLongNumber = /[:[,]\s*-?\d{16}/.test(text)
  return JSON.parse(mayHoldLongNumber ? text.replace(textsAndNumbers, part => longNumber.test(part) ? `"${part}"` : part) : text)
}
