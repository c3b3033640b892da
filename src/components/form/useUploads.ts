import { computed, ref, shallowReactive, shallowRef, triggerRef } from 'vue'
import { deleteOss, listOssByIds, uploadToOss } from '@/api/oss'
import { forThisUser, isCalledOff, isRecordGone, quietly } from '@/api/request'
import { onAppEvent } from '@/platform/appEvents'
import { toast } from '@/platform/dialogs'
import { compressImage } from '@/platform/media'

/** A cell of the grid: a file that is stored, or one that the user has chosen. */
export interface Upload {
  url?: string
  thumb?: string
  ossId?: string
  status?: 'uploading' | 'failed' | 'done'
  message?: string
  file?: File
  /** Chosen here and not sent yet: no record holds it, so its deletion may delete the file. */
  own?: boolean
  isImage?: boolean
}

interface Chosen { file?: File, objectUrl?: string }

const failureText = (error: unknown) => {
  const { msg, message } = (error ?? {}) as Record<string, string | undefined>
  return msg || message || ''
}

/** The files of one field. `changed` hears the ids of those that are stored, joined by commas. */
export function useUploads(changed: (ids: string) => void) {
  const uploads = shallowRef<Upload[]>([])
  /** Taken out by the user, maybe before they were sent. */
  const removed = new WeakSet<Upload>()
  const running = ref(0)
  let latest = 0

  const tell = () => changed(uploads.value.flatMap(({ ossId }) => ossId ?? []).join(','))

  /** Shows the stored files of a value. Each has its place at once, so that what is added meanwhile joins them. */
  function show(value: unknown) {
    const ids = typeof value === 'string' ? value.split(',').filter(Boolean) : []
    uploads.value = ids.map((ossId): Upload => shallowReactive({ ossId, isImage: true }))
    return find(uploads.value)
  }

  /** Of several lookups the latest one counts. */
  async function find(stored: Upload[]) {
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
  const retry = (upload: Upload) => isMissing(upload) ? find(uploads.value.filter(isMissing)) : send([upload])

  /** One after another, so that a weak network finishes at least some of them. */
  async function send(files: Upload[]) {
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
        // Another value has taken the grid meanwhile: the new file comes behind it.
        if (!uploads.value.includes(upload)) uploads.value = [...uploads.value, upload]
        tell()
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
    return send(files)
  }

  /** A file that a stored record may hold is only taken out of the field: that record still shows it until it is saved again. */
  async function remove(upload: Upload) {
    if (upload.ossId && upload.own && !await deleteOss(upload.ossId).then(() => true, isRecordGone)) return false
    removed.add(upload)
    uploads.value = uploads.value.filter(other => other !== upload)
    tell()
    return false
  }

  /** Files chosen here that are not stored: whoever sends the form now sends it without them. */
  const failures = () => uploads.value.filter(({ status, ossId }) => status === 'failed' && !ossId)
  const retryFailed = () => send(failures())
  onAppEvent('userReturned', () => {
    if (failures().length) void retryFailed()
    if (uploads.value.some(isMissing)) void find(uploads.value.filter(isMissing))
  })
  const files = {
    uploading: computed(() => running.value > 0),
    failed: computed(() => failures().length),
    retry: retryFailed,
    sent: () => uploads.value.forEach(upload => (upload.own = false)),
  }

  return { uploads, files, show, add, retry, remove }
}
