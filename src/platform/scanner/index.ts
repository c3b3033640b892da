/** The phone's code scanner. */
import { showPhoneScreen } from '../dialogs'
import { loadModule } from '../release'
import { defineService } from '../service'

export type CodeKind = 'qrCode' | 'barCode'

export interface ScanOptions {
  /** The kinds of codes to find. The default is QR codes. */
  scanType?: CodeKind[]
  /** The user can't choose a picture from the album. */
  onlyFromCamera?: boolean
}

export interface ScannedCode {
  result: string
  /** The kind of code that was read, such as "QR_CODE" or "EAN_13". */
  scanType: string
}

/** `errMsg` contains "cancel" when the user left the scanner. */
export interface ScanFailure {
  errMsg: string
}

interface Scanner {
  scan: (options: ScanOptions) => Promise<ScannedCode>
}

export const scanner = defineService<Scanner>(() => ({
  async scan(options) {
    const { default: ScannerScreen } = await loadModule(() => import('./ScannerScreen.vue'))
    const code = await showPhoneScreen<ScannedCode>(ScannerScreen, options)
    if (!code) throw { errMsg: 'scanCode:fail cancel' } satisfies ScanFailure
    return code
  },
}))

/** Returns the first code that is read, or rejects with a `ScanFailure`. */
export const scanCode = async (options: ScanOptions = {}) => (await scanner()).scan(options)
