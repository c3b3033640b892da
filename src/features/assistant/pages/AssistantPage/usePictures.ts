/*
 * Lets the user choose pictures and uploads them one after another into the input of the
 * conversation. The queue of files is also the memory of what is left to do, so an upload that was
 * interrupted by a cancelled call goes on where it stopped.
 */
import { isCancelledCall } from '@/api/failures'
import { preparePicture, uploadToOss } from '@/api/oss'
import { forThisUser } from '@/api/token'
import { runOnce } from '@/composables/runOnce'
import { useRetryAfterLogin } from '@/composables/useRetryAfterLogin'
import type { SentPicture } from '@/features/assistant/api/assistant'
import { pageDialogs, toast } from '@/platform/dialogs'
import { chooseImages } from '@/platform/media'
import { wait } from '@/platform/timers'

/** The user can choose so many pictures at a time, and then add more. */
const mostPictures = 9

export function usePictures(input: { images: SentPicture[] }) {
  const { showLoading } = pageDialogs()
  const runOnReturn = useRetryAfterLogin()

  async function upload(files: File[], uploadFile: typeof uploadToOss) {
    const hideLoading = showLoading('上传中...')
    try {
      while (files.length) {
        const picture = await preparePicture(files[0])
        // A file for which nothing comes back is skipped. Otherwise the prepared picture takes the
        // place of the original in the queue, so a retry starts from it.
        if (picture) {
          files[0] = picture
          const { url, ossId } = await uploadFile(picture, { showFailToast: false })
          input.images = [...input.images, { url, ossId, sourceType: 'oss' }]
        }
        // A file leaves the queue only after its upload. If the second of three fails, the retry
        // gets the second and third, and the first isn't added twice.
        files.shift()
      }
    } catch (error) {
      if (isCancelledCall(error)) runOnReturn(() => upload(files, uploadFile))
      else toast('上传失败')
    } finally {
      hideLoading()
    }
  }

  async function add() {
    const uploadFile = forThisUser(uploadToOss)
    const files = await chooseImages({ count: mostPictures })
    if (files.length) await upload([...files], uploadFile)
  }
  // The choice may never end, so the button soon works again.
  return runOnce(() => Promise.race([add(), wait(1000)]))
}
