/** Encrypts a field just before it is sent. The ciphers are large and only needed then. */
export const encrypt = async (text: string) => (await import('./smCrypto')).sm2Encrypt(text)
