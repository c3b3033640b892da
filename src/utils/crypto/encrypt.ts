import { loadModule } from '@/platform/release'

/** Loads the code of the ciphers only when it is needed, since it is large. */
const loadCiphers = () => loadModule(() => import('./smCrypto'))

/** Encrypts a field just before it is sent. */
export const encrypt = async (text: string) => (await loadCiphers()).sm2Encrypt(text)

/** Decrypts a field. If that fails, the text stays as it is. */
export const decrypt = async (text: string) => (await loadCiphers()).smCrypto.doSm2Decrypt(text)
