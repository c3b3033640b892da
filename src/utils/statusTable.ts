export interface Status {
  text: string
  color: string
}

type Entry = [text: string, color: string]

/** Turns a status code, number or text, into its label and colour key; an unknown one has an empty label, or the one given. */
export const statusTable = (table: Record<string, Entry>, unknown: Entry = ['', 'blue']) => (code: unknown): Status => {
  const [text, color] = Object.hasOwn(table, String(code)) ? table[String(code)] : unknown
  return { text, color }
}
