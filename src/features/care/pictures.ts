import { toast } from '@/platform/dialogs'
import { compressImage } from '@/platform/media'
import { readStoredFile, storeFile } from '@/platform/phoneFiles'
import { randomUuid } from '@/utils/randomUuid'

const idPrefix = 'phone:'

export async function storePictures(chosen: { file?: File }[]) {
  try {
    return await Promise.all(chosen.flatMap(({ file }) => file ?? []).map(async (file) => {
      const id = idPrefix + randomUuid()
      await storeFile(id, await compressImage(file))
      return id
    }))
  } catch (error) {
    toast('手机存储空间不足')
    throw error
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
