import type { BarcodeFormat, DetectedBarcode } from 'barcode-detector/ponyfill'
import type { CodeKind, ScannedCode } from '.'

const formats: Record<CodeKind, BarcodeFormat[]> = {
  qrCode: ['qr_code'],
  barCode: ['codabar', 'code_39', 'code_93', 'code_128', 'ean_8', 'ean_13', 'itf', 'upc_a', 'upc_e'],
}

/** Chrome's own reader finds nothing on phones that can't reach Google, so the app always brings its own. */
async function createDetector(wanted: BarcodeFormat[]) {
  // `barcode-detector` only works with the exact version of `zxing-wasm` that it installs. So `package.json` doesn't name this package.
  const [{ BarcodeDetector: Detector, prepareZXingModule }, { default: wasm }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ])
  await prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true })
  return new Detector({ formats: wanted })
}

export async function createCodeReader(kinds: CodeKind[]) {
  const detector = await createDetector(kinds.flatMap(kind => formats[kind]))

  return async (picture: HTMLVideoElement | HTMLCanvasElement, size: { width: number, height: number }) => {
    const fromMiddle = ({ boundingBox: { x, y, width, height } }: DetectedBarcode) =>
      Math.hypot(x + (width - size.width) / 2, y + (height - size.height) / 2)
    const [nearest] = (await detector.detect(picture)).sort((a, b) => fromMiddle(a) - fromMiddle(b))
    return nearest && { result: nearest.rawValue, scanType: nearest.format.toUpperCase() } satisfies ScannedCode
  }
}
