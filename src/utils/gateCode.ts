/** Returns the text of a code that staff scan at the gate. Its type decides which page opens. */
export const gateCode = (type: 'visitor' | 'invitation', id: string) => JSON.stringify({ id, type, other: {} })
