/** The text of a code that the staff scan at the gate; each kind opens the page that checks it. */
export const gateCode = (type: 'visitor' | 'invitation', id: string) => JSON.stringify({ id, type, other: {} })
