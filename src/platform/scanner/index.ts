/*
 * Lets the user scan a code on a full screen that is loaded only when first needed. `scanCode`
 * waits for the service, which shows the screen and passes on its result.
 */
import { pageDialogs } from '../dialogs'
import { loadModule } from '../release'
import { defineService } from '../service'

export type CodeKind = 'qrCode' | 'barCode'

export interface ScanOptions {
  /** The default is QR codes. */
  scanType?: CodeKind[]
  onlyFromCamera?: boolean
}

export interface ScannedCode {
  result: string
  /** For example "QR_CODE" or "EAN_13". */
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
    const { showPhoneScreen } = pageDialogs()
    const { default: ScannerScreen } = await loadModule(() => import('./ScannerScreen.vue'))
    const code = await showPhoneScreen<ScannedCode>(ScannerScreen, options)
    // Closing the screen without a code gives nothing, which becomes a rejection with a plain
    // object, not an `Error`.
    if (!code) throw { errMsg: 'scanCode:fail cancel' } satisfies ScanFailure
    return code
  },
}))

export const scanCode = async (options: ScanOptions = {}) => (await scanner()).scan(options)
