import { showPhoneScreen, toast } from './dialogs'
import { lazyComponent } from './lazyComponent'
import { wait } from './timers'

const PicturePreview = lazyComponent(() => import('./dialogs/PicturePreview.vue'))
const VideoScreen = lazyComponent(() => import('./dialogs/VideoScreen.vue'))

export async function previewImages(images: string[], start = 0) {
  const list = images.filter(Boolean)
  if (!list.length) return toast('暂无可预览图片')
  await showPhoneScreen(PicturePreview, { images: list, startPosition: Math.max(0, list.indexOf(images[start])) })
}

export const playVideo = async (video: HTMLVideoElement) => Promise.resolve(video.play()).catch(() => {})

/** An iPhone shows full-screen videos only in its own player. */
type FullScreenVideo = HTMLVideoElement & { webkitEnterFullscreen?: () => void }

/** Settles when the user leaves the full screen. Returns false if the phone has none or ends it at once, as some shells do. */
async function fillScreen(video: FullScreenVideo) {
  if (video.requestFullscreen) await video.requestFullscreen()
  else if (video.webkitEnterFullscreen) video.webkitEnterFullscreen()
  else return false
  const start = performance.now()
  video.controls = true
  await new Promise<void>((resolve) => {
    const changed = () => document.fullscreenElement !== video && resolve()
    video.onfullscreenchange = changed
    video.addEventListener('webkitendfullscreen', changed, { once: true })
  })
  video.controls = false
  return performance.now() - start > 500
}

export async function showFullScreen(video: FullScreenVideo) {
  if (await fillScreen(video).catch(() => false)) return
  video.pause()
  await showPhoneScreen(VideoScreen, { address: video.currentSrc || video.src })
  void playVideo(video)
}

const ratios = new Map<string, number>()

/** Returns the width divided by the height, or 1 if the picture doesn't load in time. */
export async function pictureRatio(address: string, patience = 1500) {
  const known = ratios.get(address)
  if (known) return known
  const picture = new Image()
  picture.src = address
  const arrived = picture.decode?.().then(() => ratios.set(address, picture.naturalWidth / picture.naturalHeight || 1))
  await Promise.race([arrived?.catch(() => {}), wait(patience)])
  return ratios.get(address) ?? 1
}

export const readFile = async (address: string) => (await fetch(address)).blob()

const longestSide = 1920

export async function compressImage(file: File) {
  // SVG pictures aren't allowed, because a harmful one could freeze every phone that shows it.
  if (/svg/i.test(file.type)) throw new Error('不支持SVG图片，请换一张')
  if (!/^image\/(jpeg|png|webp|heic)$/.test(file.type) || file.size < 500_000) return file
  try {
    const picture = await createImageBitmap(file)
    const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height))
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(picture.width * scale)
    canvas.height = Math.round(picture.height * scale)
    const pen = canvas.getContext('2d')!
    // Without a white background, transparent parts would turn black.
    pen.fillStyle = '#fff'
    pen.fillRect(0, 0, canvas.width, canvas.height)
    pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
    picture.close()
    const smaller = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/jpeg', 0.82))
    return smaller && smaller.size < file.size ? new File([smaller], file.name.replace(/\.\w+$/, '.jpg'), { type: smaller.type }) : file
  } catch {
    return file // a kind of picture that this browser can't draw
  }
}

export async function drawPicture(picture: HTMLImageElement, width: number) {
  await picture.decode()
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = width * picture.naturalHeight / picture.naturalWidth
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL()
}

/** Older phones don't report that the user has chosen nothing. Then the promise never settles, so no button may wait for it. */
export const chooseImages = ({ count = 1, onlyCamera = false }) => new Promise<File[]>((resolve) => {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*', multiple: count > 1, hidden: true })
  if (onlyCamera) input.capture = 'environment'
  const answer = () => {
    input.remove()
    resolve([...input.files ?? []].slice(0, count))
  }
  input.addEventListener('change', answer)
  input.addEventListener('cancel', answer)
  // An iPhone may not report the choice if the field isn't in the document.
  document.body.append(input)
  input.click()
})
