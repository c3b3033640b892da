import { loadModule } from '@/platform/release'

const loadCiphers = () => loadModule(() => import('./smCrypto'))

export const encrypt = async (text: string) => (await loadCiphers()).sm2Encrypt(text)

/** If decryption fails, the text stays as it is. */
export const decrypt = async (text: string) => (await loadCiphers()).smCrypto.doSm2Decrypt(text)
