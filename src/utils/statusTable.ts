/**
 * Turns a table of codes into a function that gives the text and colour of a code, or a fallback
 * for codes outside the table.
 */
export interface Status {
  text: string
  color: string
}

type Entry = [text: string, color: string]

export const statusTable = (table: Record<string, Entry>, unknown: Entry = ['', 'blue']) => (code: unknown): Status => {
  // `Object.hasOwn` keeps a code such as "constructor" from finding an inherited field.
  const [text, color] = Object.hasOwn(table, String(code)) ? table[String(code)] : unknown
  return { text, color }
}
