export interface Status {
  text: string
  color: string
}

/** Turns a status code, number or text, into its label and colour key; an unknown one has an empty label. */
export const statusTable = (table: Record<string, [text: string, color: string]>) => (code: unknown): Status => {
  const [text, color] = Object.hasOwn(table, String(code)) ? table[String(code)] : ['', 'blue']
  return { text, color }
}
