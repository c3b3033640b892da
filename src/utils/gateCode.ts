/** Returns the text of the QR code that a visitor shows at the gate. Its type decides which page opens when staff scan it. */
export const gateCode = (type: 'visitor' | 'invitation', id: string) => JSON.stringify({ id, type, other: {} })
