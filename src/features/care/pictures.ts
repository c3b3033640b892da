/** Pictures that belong to what only this phone knows: they stay on it, too. */
import { toast } from '@/platform/dialogs'
import { compressImage } from '@/platform/media'
import { storedFile, storeFile } from '@/platform/phoneFiles'
import { randomUuid } from '@/utils/randomUuid'

const mark = 'phone:'

/** Answers the ids by which a record knows them. */
export async function keepPictures(chosen: { file?: File }[]) {
  try {
    return await Promise.all(chosen.flatMap(({ file }) => file ?? []).map(async (file) => {
      const id = mark + randomUuid()
      await storeFile(id, await compressImage(file))
      return id
    }))
  } catch (error) {
    toast('手机存储空间不足')
    throw error
  }
}

const addresses = new Map<string, string>()

/** Where they can be seen as long as the app runs. Those of samples are addresses already. */
export async function pictureAddresses(pictures: string[]) {
  for (const id of pictures.filter(picture => picture.startsWith(mark) && !addresses.has(picture))) {
    const file = await storedFile(id)
    if (file) addresses.set(id, URL.createObjectURL(file))
  }
  return pictures.flatMap(picture => picture.startsWith(mark) ? addresses.get(picture) ?? [] : picture)
}
