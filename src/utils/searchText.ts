/** Keyboards put a mark such as "。" after the words that the user speaks. */
export const toSearchText = (text: string) => text.trim().replace(/[\s。｡．.，,、！!？?；;：:…]+$/, '')
