import { toast } from './dialogs'

/** Shows pictures full screen; empty addresses are left out. */
export async function previewImages(images: string[], start = 0) {
  const list = images.filter(Boolean)
  if (!list.length) return toast('暂无可预览图片')
  const { showImagePreview } = await import('vant')
  showImagePreview({ images: list, startPosition: Math.max(0, list.indexOf(images[start])), loop: true })
}

/** The file behind an address on this phone, such as a recording's. */
export const readFile = async (address: string) => (await fetch(address)).blob()
