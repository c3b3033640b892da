/** Encrypts a field just before it is sent. The ciphers are large and only needed then. */
export const encrypt = async (text: string) => (await import('./smCrypto')).sm2Encrypt(text)

/** Reads a field that came encrypted; one that can't be read comes back as it is. */
export const decrypt = async (text: string) => (await import('./smCrypto')).smCrypto.doSm2Decrypt(text)
