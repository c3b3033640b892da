/*
 * Lets outside pages scan codes, save pictures, choose images and upload them. Chosen files stay
 * in the app: `lendFile` stores each one in `lentFiles` under a random path, and the page passes
 * that path back to save or upload it. A path works only for the origin that received it and only
 * until the site's cleanup runs. Failures reach the page as bridge errors, with a specific text in
 * place of the generic one.
 */
import { bytesToHex, randomBytes } from '@noble/hashes/utils.js'
import { preparePicture, uploadToOss } from '@/api/oss'
import { savePicture } from '@/platform/album'
import { toast } from '@/platform/dialogs'
import { download } from '@/platform/http'
import { chooseImages } from '@/platform/media'
import { now } from '@/platform/now'
import { scanCode, type ScanFailure, type ScanOptions } from '@/platform/scanner'
import { withTimeLimit } from '@/platform/timers'
import { fromBase64 } from '@/utils/crypto/base64'
import { createBridgeError, toBridgeError } from '../protocol'
import type { BridgeCapability, BridgeContext, BridgeParams } from '../registry'

/** Files that the app has given to a site. No other site can use them. */
const lentFiles = new Map<string, { file: File, origin: string }>()
/**
 * A path lent to another origin gives the same undefined as an unknown path, so a site can't tell
 * the two apart.
 */
const findLentFile = (path: unknown, { origin }: BridgeContext) => {
  const found = lentFiles.get(String(path))
  return found?.origin === origin ? found.file : undefined
}

function lendFile(file: File, { origin, addCleanup }: BridgeContext) {
  // The 16 random bytes give 32 hex digits, so paths can't be guessed and two files with the same
  // name don't collide. Encoding the name keeps a slash in it from adding a path segment.
  const path = `cvfile:${bytesToHex(randomBytes(16))}/${encodeURIComponent(file.name)}`
  lentFiles.set(path, { file, origin })
  // Without this cleanup the map would hold on to the file after the site is gone.
  addCleanup(() => lentFiles.delete(path), 'site')
  return { path, size: file.size, name: file.name, type: file.type, file }
}

const isCancel = (text: string) => /cancel|取消|关闭/i.test(text)
const toInternalError = (failure: unknown, otherwise: string) => {
  const { msg } = toBridgeError(failure)
  return createBridgeError('INTERNAL', msg === '内部错误' ? otherwise : msg)
}

async function scan({ requestId = '', onlyFromCamera, scanType = ['qrCode', 'barCode'] }: BridgeParams) {
  // Scanning is limited to the camera unless the page passes a literal `false`.
  const options = { onlyFromCamera: onlyFromCamera !== false, scanType: scanType as ScanOptions['scanType'] }
  const code = await scanCode(options).catch(({ errMsg }: ScanFailure) => {
    throw isCancel(errMsg) ? createBridgeError('CANCELLED', '用户取消扫码') : createBridgeError('INTERNAL', errMsg || '扫码失败')
  })
  return { success: true, requestId, result: code.result, scanType: code.scanType }
}

/**
 * The minimum length keeps a short word or path from being taken for picture data, since its
 * letters alone could match the pattern.
 */
const isBase64 = (text: string) => text.length > 100 && /^[a-z0-9+/]+=*$/i.test(text)

async function readImage(image: string, context: BridgeContext): Promise<Blob | string> {
  // Without a match, `type` and `data` stay undefined and the whole text is tested as bare base64.
  const [, type, data] = /^data:(image\/[\w.+-]+);base64,(.*)$/s.exec(image) ?? []
  const text = (data ?? image).replace(/\s/g, '')
  // Bare base64 carries no type, so it is treated as PNG. A data URL keeps the type it names.
  if (data || isBase64(text)) return new Blob([fromBase64(text)], { type: type ?? 'image/png' })
  if (/^https?:/i.test(image)) {
    // The app saves only one picture at a time, so we stop a download that takes too long.
    return withTimeLimit(20000, signal => download(image, {}, signal, 'download image failed')).catch((failure) => {
      // The browser throws this error if the site doesn't let the app read the picture.
      if (failure instanceof TypeError) return image
      throw failure
    })
  }
  const file = findLentFile(image, context)
  if (!file) throw createBridgeError('INVALID_PARAMS', '无法读取图片')
  return file
}

async function saveImage({ image, imagePath }: BridgeParams, context: BridgeContext) {
  const given = image || imagePath
  if (!given) throw createBridgeError('INVALID_PARAMS', '缺少 image')
  const picture = await readImage(String(given), context).catch((failure) => {
    toast('保存失败')
    throw toInternalError(failure, '保存失败')
  })
  // The user may have left the page during the download.
  if (!await context.isInView()) throw createBridgeError('NO_AUTH', '当前页面不在前台')
  // The file ending comes from the picture's type: `image/jpeg` gives `jpg` and `image/svg+xml`
  // gives `svg`. An address, or a Blob without a type, gives `png`.
  const ending = typeof picture !== 'string' && picture.type.replace(/^image\/|\+xml$/g, '').replace('jpeg', 'jpg') || 'png'
  const isSaved = await savePicture(picture, `save-image-${now()}.${ending}`, { saved: '保存成功', failed: '保存失败' })
  if (!isSaved) throw createBridgeError('INTERNAL', '保存失败')
  return { success: true }
}

async function chooseImage(
  { count, sizeType = ['compressed'], sourceType = ['album', 'camera'] }: BridgeParams, context: BridgeContext,
) {
  const sources = sourceType as string[]
  // A count of '3' becomes 3, while a missing, zero, negative or non-numeric count becomes 1. The
  // camera is forced only if the page leaves 'album' out of its sources.
  const chosen = await chooseImages({ count: Number(count) > 0 ? Number(count) : 1, onlyCamera: !sources.includes('album') })
  // If a page lists both sizes, 'compressed' wins and the pictures are prepared before they are
  // lent.
  const wantsOriginals = !(sizeType as string[]).includes('compressed')
  // One failed preparation fails the whole choice. No file has been lent by then, so nothing has
  // to be taken back.
  const files = wantsOriginals ? chosen : await Promise.all(chosen.map(file => preparePicture(file))).catch((failure) => {
    throw toInternalError(failure, '选择图片失败')
  })
  const tempFiles = files.flatMap(file => file ? lendFile(file, context) : [])
  // An empty choice is reported as a cancellation, and so is a choice where preparation left no
  // usable file.
  if (!tempFiles.length) throw createBridgeError('CANCELLED', '用户取消选择图片')
  return { tempFilePaths: tempFiles.map(({ path }) => path), tempFiles }
}

async function upload({ filePath, path, options }: BridgeParams, context: BridgeContext) {
  const file = findLentFile(filePath || path, context)
  if (!file) throw createBridgeError('INVALID_PARAMS', '缺少 filePath')
  // Only this one option is passed on, so a page can't set others for the upload.
  return uploadToOss(file, { showFailToast: (options as { showFailToast?: boolean } | undefined)?.showFailToast })
    .catch((failure) => { throw toInternalError(failure, '上传失败') })
}

export const mediaCapabilities: BridgeCapability[] = [
  { method: 'media.scanCode', level: 'public', covers: true, single: true, handler: scan },
  { method: 'media.saveImage', level: 'public', covers: true, single: true, handler: saveImage },
  // This choice may never end, so the site's other calls mustn't wait for it (`covers`). A site can't open it without a tap.
  { method: 'media.chooseImage', level: 'public', handler: chooseImage },
  { method: 'file.upload', level: 'login', evenCovered: true, handler: upload },
]
