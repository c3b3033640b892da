export interface Status {
  text: string
  color: string
}

type Entry = [text: string, color: string]

/** Makes a function that returns the text and the colour for a status code. Codes that aren't in the table get the entry `unknown`. */
export const statusTable = (table: Record<string, Entry>, unknown: Entry = ['', 'blue']) => (code: unknown): Status => {
  const [text, color] = Object.hasOwn(table, String(code)) ? table[String(code)] : unknown
  return { text, color }
}
