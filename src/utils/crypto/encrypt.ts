import { loadForUser } from '@/platform/release'

/** The ciphers are large, and only needed here. */
const loadCiphers = () => loadForUser(() => import('./smCrypto'))

/** Encrypts a field just before it is sent. */
export const encrypt = async (text: string) => (await loadCiphers()).sm2Encrypt(text)

/** Decrypts a field. If that fails, the text stays as it is. */
export const decrypt = async (text: string) => (await loadCiphers()).smCrypto.doSm2Decrypt(text)
