import { computed, ref, shallowReactive, shallowRef, triggerRef } from 'vue'
import { deleteOss, listOssByIds, uploadToOss } from '@/api/oss'
import { forThisUser, isCalledOff, isRecordGone, quietly } from '@/api/request'
import { onAppEvent } from '@/platform/appEvents'
import { toast } from '@/platform/dialogs'
import { compressImage } from '@/platform/media'

/** A cell of the grid. Its file is stored already, or the user has just chosen it. */
export interface Upload {
  url?: string
  thumb?: string
  ossId?: string
  status?: 'uploading' | 'failed' | 'done'
  message?: string
  file?: File
  /** The file was chosen here and not sent yet. No record uses it, so removing it may also delete it from the service. */
  own?: boolean
  isImage?: boolean
}

interface Chosen { file?: File, objectUrl?: string }

const failureText = (error: unknown) => {
  const { msg, message } = (error ?? {}) as Record<string, string | undefined>
  return msg || message || ''
}

/** The files of one field. `changed` gets the ids of the stored ones, joined by commas. */
export function useUploads(changed: (ids: string) => void) {
  const uploads = shallowRef<Upload[]>([])
  /** Files that the user has removed, perhaps while they were uploading. */
  const removed = new WeakSet<Upload>()
  const running = ref(0)
  let latest = 0

  const reportIds = () => changed(uploads.value.flatMap(({ ossId }) => ossId ?? []).join(','))

  /** Shows the stored files of a value. Each gets its cell before its address has loaded, so that new files come after them. */
  function showStored(value: unknown) {
    const ids = typeof value === 'string' ? value.split(',').filter(Boolean) : []
    uploads.value = ids.map((ossId): Upload => shallowReactive({ ossId, isImage: true }))
    return loadFiles(uploads.value)
  }

  /** If several lookups run, only the latest one counts. */
  async function loadFiles(stored: Upload[]) {
    const own = ++latest
    if (!stored.length) return
    const mark = (state: Partial<Upload>) => stored.forEach(upload => Object.assign(upload, state))
    mark({ status: 'uploading', message: '加载中' })
    const files = await listOssByIds(stored.map(({ ossId }) => ossId).join()).catch(() => undefined)
    if (own !== latest) return
    if (!files) return mark({ status: 'failed', message: '加载失败\n点击重试' })
    mark({ status: 'done', message: '' })
    for (const upload of stored) Object.assign(upload, files.find(({ ossId }) => ossId === upload.ossId))
    uploads.value = uploads.value.filter(upload => upload.url || !stored.includes(upload))
  }

  const isMissing = ({ ossId, url }: Upload) => ossId && !url
  const retry = (upload: Upload) => isMissing(upload) ? loadFiles(uploads.value.filter(isMissing)) : uploadFiles([upload])

  /** Uploads the files one after another, so that a weak network finishes at least some of them. */
  async function uploadFiles(files: Upload[]) {
    const failures: string[] = []
    const store = forThisUser(uploadToOss)
    running.value++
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
        // If the field got another value meanwhile, the new file joins that one.
        if (!uploads.value.includes(upload)) uploads.value = [...uploads.value, upload]
        reportIds()
      } catch (error) {
        if (!isCalledOff(error) && !removed.has(upload)) failures.push(failureText(error))
        Object.assign(upload, { status: 'failed', message: '上传失败\n点击重试' })
      }
      triggerRef(uploads)
    }
    running.value--
    if (failures.length) toast(files.length > 1 ? `${failures.length}个文件上传失败` : failures[0] || '上传文件失败')
  }

  function add(chosen: Chosen | Chosen[]) {
    const files = [chosen].flat().map(({ file, objectUrl }): Upload =>
      shallowReactive({ file, url: objectUrl, own: true, isImage: !file || file.type.startsWith('image/') }))
    uploads.value = [...uploads.value, ...files]
    return uploadFiles(files)
  }

  /** Removes a file. If a stored record may use it, it only leaves the field, and isn't deleted from the service. */
  async function remove(upload: Upload) {
    if (upload.ossId && upload.own && !await deleteOss(upload.ossId).then(() => true, isRecordGone)) return false
    removed.add(upload)
    uploads.value = uploads.value.filter(other => other !== upload)
    reportIds()
    return false
  }

  /** Chosen files that couldn't be uploaded. The form would be sent without them. */
  const failures = () => uploads.value.filter(({ status, ossId }) => status === 'failed' && !ossId)
  const retryFailed = () => uploadFiles(failures())
  onAppEvent('userReturned', () => {
    if (failures().length) void retryFailed()
    if (uploads.value.some(isMissing)) void loadFiles(uploads.value.filter(isMissing))
  })
  const files = {
    uploading: computed(() => running.value > 0),
    failed: computed(() => failures().length),
    retry: retryFailed,
    sent: () => uploads.value.forEach(upload => (upload.own = false)),
  }

  return { uploads, files, showStored, add, retry, remove }
}
