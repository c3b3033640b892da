import { uploadToOss } from '@/api/oss'
import { forThisUser, isCalledOff } from '@/api/request'
import { runOnce } from '@/composables/runOnce'
import type { SentPicture } from '@/features/assistant/api/assistant'
import { showLoading, toast } from '@/platform/dialogs'
import { chooseImages, compressImage } from '@/platform/media'

const most = 9

/** Pictures that go with the next words. They are uploaded one after another; those before a failure stay. */
export function usePictures(input: { images: SentPicture[] }) {
  return runOnce(async () => {
    const store = forThisUser(uploadToOss)
    const files = await chooseImages({ count: most - input.images.length })
    if (!files.length) return
    const hideLoading = showLoading('上传中...')
    try {
      for (const file of files) {
        const { url, ossId } = await store(await compressImage(file), { showFailToast: false })
        input.images = [...input.images, { url, ossId, sourceType: 'oss' }]
      }
    } catch (error) {
      if (!isCalledOff(error)) toast('上传失败')
    } finally {
      hideLoading()
    }
  })
}
