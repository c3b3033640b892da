const longNumber = /^-?\d{16,}$/
const textsAndNumbers = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\d.eE+-]*/g

/** Like `JSON.parse`, but numbers of 16 digits or more become texts, because they are ids that JavaScript would round. */
export function parseJson(text: string) {
  const mayHoldLongNumber = /[:[,]\s*-?\d{16}/.test(text)
  return JSON.parse(mayHoldLongNumber ? text.replace(textsAndNumbers, part => longNumber.test(part) ? `"${part}"` : part) : text)
}
