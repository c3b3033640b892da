import { computed, ref, shallowReactive, shallowRef, triggerRef } from 'vue'
import { deleteOss, listOssByIds, uploadToOss } from '@/api/oss'
import { forThisUser, isCancelledCall, isRecordGone, quietly } from '@/api/request'
import { onAppEvent } from '@/platform/appEvents'
import { toast } from '@/platform/dialogs'
import { compressImage } from '@/platform/media'

/** A cell of the grid, with a file that is stored already or that the user has just chosen. */
export interface Upload {
  url?: string
  thumb?: string
  ossId?: string
  status?: 'uploading' | 'failed' | 'done'
  message?: string
  file?: File
  /** True for a file that was chosen here and isn't part of a sent form. The server can delete such a file, because no record uses it. */
  isNew?: boolean
  isImage?: boolean
}

interface Chosen { file?: File, objectUrl?: string }

const failureText = (error: unknown) => {
  const { msg, message } = (error ?? {}) as Record<string, string | undefined>
  return msg || message || ''
}

/** Manages the files of one field. `changed` gets the ids of the uploaded files, joined by commas. */
export function useUploads(changed: (ids: string) => void) {
  const uploads = shallowRef<Upload[]>([])
  /** Files that the user has removed, perhaps while they were uploading. */
  const removed = new WeakSet<Upload>()
  const runningUploads = ref(0)
  let latestLoad = 0

  const reportIds = () => changed(uploads.value.flatMap(({ ossId }) => ossId ?? []).join(','))

  /** Shows the files of a stored value. Their cells show before the addresses load, so that newly chosen files come after them. */
  function showStored(value: unknown) {
    const ids = typeof value === 'string' ? value.split(',').filter(Boolean) : []
    uploads.value = ids.map((ossId): Upload => shallowReactive({ ossId, isImage: true }))
    return loadFiles(uploads.value)
  }

  /** Loads the addresses of stored files. If this runs several times, only the latest answer is used. */
  async function loadFiles(stored: Upload[]) {
    const thisLoad = ++latestLoad
    if (!stored.length) return
    const mark = (state: Partial<Upload>) => stored.forEach(upload => Object.assign(upload, state))
    mark({ status: 'uploading', message: '加载中' })
    const files = await listOssByIds(stored.map(({ ossId }) => ossId).join()).catch(() => undefined)
    if (thisLoad !== latestLoad) return
    if (!files) return mark({ status: 'failed', message: '加载失败\n点击重试' })
    mark({ status: 'done', message: '' })
    for (const upload of stored) Object.assign(upload, files.find(({ ossId }) => ossId === upload.ossId))
    uploads.value = uploads.value.filter(upload => upload.url || !stored.includes(upload))
  }

  /** Returns true for a stored file whose address hasn't loaded. */
  const isMissing = ({ ossId, url }: Upload) => ossId && !url
  const retry = (upload: Upload) => isMissing(upload) ? loadFiles(uploads.value.filter(isMissing)) : uploadFiles([upload])

  /** Uploads the files one after another. On a weak network, at least some of them arrive. */
  async function uploadFiles(files: Upload[]) {
    const failures: string[] = []
    const store = forThisUser(uploadToOss)
    runningUploads.value++
    for (const upload of files) {
      if (removed.has(upload)) continue
      Object.assign(upload, { status: 'uploading', message: '上传中' })
      triggerRef(uploads)
      try {
        if (!upload.file) throw new Error()
        const { ossId, url } = await store(await compressImage(upload.file), { showFailToast: false })
        if (removed.has(upload)) {
          void quietly(() => deleteOss(ossId)).catch(() => {})
          continue
        }
        Object.assign(upload, { ossId, url, status: 'done', message: '' })
        // If the page has given the field another value meanwhile, the new file is added to that value.
        if (!uploads.value.includes(upload)) uploads.value = [...uploads.value, upload]
        reportIds()
      } catch (error) {
        if (!isCancelledCall(error) && !removed.has(upload)) failures.push(failureText(error))
        Object.assign(upload, { status: 'failed', message: '上传失败\n点击重试' })
      }
      triggerRef(uploads)
    }
    runningUploads.value--
    if (failures.length) toast(files.length > 1 ? `${failures.length}个文件上传失败` : failures[0] || '上传文件失败')
  }

  function add(chosen: Chosen | Chosen[]) {
    const files = [chosen].flat().map(({ file, objectUrl }): Upload =>
      shallowReactive({ file, url: objectUrl, isNew: true, isImage: !file || file.type.startsWith('image/') }))
    uploads.value = [...uploads.value, ...files]
    return uploadFiles(files)
  }

  /**
   * Removes a file from the field, and from the server unless a stored record may use it. Returns false, so that Vant doesn't remove the
   * file itself.
   */
  async function remove(upload: Upload) {
    if (upload.ossId && upload.isNew && !await deleteOss(upload.ossId).then(() => true, isRecordGone)) return false
    removed.add(upload)
    uploads.value = uploads.value.filter(other => other !== upload)
    reportIds()
    return false
  }

  /** Returns the files that couldn't be uploaded. If the form is sent now, it is sent without them. */
  const failures = () => uploads.value.filter(({ status, ossId }) => status === 'failed' && !ossId)
  const retryFailed = () => uploadFiles(failures())
  onAppEvent('userReturned', () => {
    if (failures().length) void retryFailed()
    if (uploads.value.some(isMissing)) void loadFiles(uploads.value.filter(isMissing))
  })
  const files = {
    uploading: computed(() => runningUploads.value > 0),
    failedCount: computed(() => failures().length),
    retry: retryFailed,
    onSent: () => uploads.value.forEach(upload => (upload.isNew = false)),
  }

  return { uploads, files, showStored, add, retry, remove }
}
