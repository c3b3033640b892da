/** `type` decides which page opens when staff scan the code. */
export const gateCode = (type: 'visitor' | 'invitation', id: string) => JSON.stringify({ id, type, other: {} })
