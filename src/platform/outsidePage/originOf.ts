import { envConfig } from '@/envConfig'

function readAddress(text: string) {
  const { origin, pathname } = new URL(text)
  const path = pathname.replace(/%[\da-f]{2}/gi, code => String.fromCharCode(parseInt(code.slice(1), 16)))
  return new URL(path.split(/[\\/]+/).map(encodeURIComponent).join('/'), origin).href
}

/** Returns an empty text for an uploaded file, because anybody may have written the file. */
export function originOf(url: string) {
  try {
    const address = readAddress(url)
    return envConfig.FILE_URLS.some(files => address.startsWith(readAddress(files))) ? '' : new URL(url).origin
  } catch {
    return ''
  }
}
