import { envConfig } from '@/envConfig'

/** Brings an address into the form in which a server reads it, since the same address can be written in several ways. */
function readAddress(text: string) {
  const { origin, pathname } = new URL(text)
  const path = pathname.replace(/%[\da-f]{2}/gi, code => String.fromCharCode(parseInt(code.slice(1), 16)))
  return new URL(path.split(/[\\/]+/).map(encodeURIComponent).join('/'), origin).href
}

/** Returns the origin of the page at an address. It is empty for uploaded files, since anybody may have written them. */
export function originOf(url: string) {
  try {
    const address = readAddress(url)
    return envConfig.FILE_URLS.some(files => address.startsWith(readAddress(files))) ? '' : new URL(url).origin
  } catch {
    return ''
  }
}
