import type { UploaderFileListItem } from 'vant'
import type { Ref } from 'vue'
import { preparePicture } from '@/api/oss'
import { toast } from '@/platform/dialogs'
import { readStoredFile, storeFile } from '@/platform/phoneFiles'
import { randomUuid } from '@/utils/randomUuid'

const idPrefix = 'phone:'

/** If a picture isn't ready, the user reads why, and this rejects. */
async function preparePictures(chosen: { file?: File }[]) {
  const files = await Promise.all(chosen.flatMap(({ file }) => file ?? []).map(file => preparePicture(file))).catch(({ msg }) => {
    toast(msg || '无法读取图片')
  })
  if (!files?.every(file => file)) throw new Error('a picture isn\'t ready')
  return files as File[]
}

export async function storePictures(chosen: { file?: File }[]) {
  const files = await preparePictures(chosen)
  try {
    return await Promise.all(files.map(async (file) => {
      const id = idPrefix + randomUuid()
      await storeFile(id, file)
      return id
    }))
  } catch (error) {
    toast('手机存储空间不足')
    throw error
  }
}

/**
 * Makes chosen pictures ready while the user goes on. Only then they show, because a large photo would take too much memory. A picture that
 * nobody could see leaves the field.
 */
export async function prepareInField(pictures: Ref<UploaderFileListItem[]>, chosen: UploaderFileListItem[]) {
  for (const picture of chosen) delete picture.objectUrl
  for (const { file } of chosen) {
    const ready = await preparePicture(file!).catch(() => file)
    pictures.value = pictures.value.flatMap((picture) => {
      if (picture.file !== file) return picture
      return ready ? { file: ready, objectUrl: URL.createObjectURL(ready) } : []
    })
  }
}

const addresses = new Map<string, string>()

/** The addresses are valid only until the app closes. */
export async function findPictureAddresses(pictures: string[]) {
  for (const id of pictures.filter(picture => picture.startsWith(idPrefix) && !addresses.has(picture))) {
    const file = await readStoredFile(id)
    if (file) addresses.set(id, URL.createObjectURL(file))
  }
  return pictures.flatMap(picture => picture.startsWith(idPrefix) ? addresses.get(picture) ?? [] : picture)
}
