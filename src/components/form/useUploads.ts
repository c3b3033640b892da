import { computed, onScopeDispose, ref, shallowReactive, shallowRef, triggerRef } from 'vue'
import { isCancelledCall, isRecordGone, isUnanswered, quietly, runsQuietly } from '@/api/failures'
import { deleteOss, listOssByIds, preparePicture, uploadToOss } from '@/api/oss'
import { forThisUser } from '@/api/token'
import { onAppEvent } from '@/platform/appEvents'
import { toast } from '@/platform/dialogs'
import { network } from '@/platform/network'

export interface Upload {
  url?: string
  thumb?: string
  ossId?: string
  status?: 'uploading' | 'failed' | 'done'
  message?: string
  file?: File
  /** True if no record uses the file yet, so that the server can delete it. */
  isNew?: boolean
  isImage?: boolean
  /** The server hasn't answered. */
  isLost?: boolean
  /** How many times the app has sent the file again by itself. */
  repeats?: number
}

/** Some uploads always break off. After so many tries, the app waits for the user, or for the end of an outage. */
const mostRepeats = 3
const waitsForNetwork = ({ isLost, repeats = 0 }: Upload) => isLost && repeats < mostRepeats

interface Chosen { file?: File }

const failureText = (error: unknown) => {
  const { msg, message } = (error ?? {}) as Record<string, string | undefined>
  return msg || message || ''
}

/** `changed` gets the ids of the uploaded files, joined by commas. */
export function useUploads(changed: (ids: string) => void) {
  const uploads = shallowRef<Upload[]>([])
  const removed = new WeakSet<Upload>()
  const stopUpload = new WeakMap<Upload, () => void>()
  const runningUploads = ref(0)
  const refusedCount = ref(0)
  let latestLoad = 0

  const reportIds = () => changed(uploads.value.flatMap(({ ossId }) => ossId ?? []).join(','))

  function showStored(value: unknown) {
    const ids = typeof value === 'string' ? value.split(',').filter(Boolean) : []
    uploads.value = ids.map((ossId): Upload => shallowReactive({ ossId, isImage: true }))
    return loadFiles(uploads.value)
  }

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

  const isMissing = ({ ossId, url }: Upload) => ossId && !url
  const retry = (upload: Upload) => isMissing(upload) ? loadFiles(uploads.value.filter(isMissing)) : uploadFiles([upload])

  /**
   * The field keeps and shows what this returns, because a large photo itself would take too much memory. Returns nothing if the user has
   * removed the picture or left the page, or if the picture leaves the field because nobody could see it.
   */
  async function prepare(upload: Upload) {
    if (!upload.file) throw new Error()
    const picture = await preparePicture(upload.file, () => !removed.has(upload))
    if (removed.has(upload)) return
    if (picture) {
      upload.file = picture
      upload.url ??= URL.createObjectURL(picture)
      return picture
    }
    refusedCount.value++
    void remove(upload)
  }

  /** The files upload one after another, so that on a weak network at least some arrive. */
  async function uploadFiles(files: Upload[]) {
    const hidesFailures = runsQuietly()
    const failures: string[] = []
    const store = forThisUser(uploadToOss)
    runningUploads.value++
    for (const upload of files) Object.assign(upload, { status: 'uploading', message: '上传中', isLost: false })
    triggerRef(uploads)
    const pictures = files.map(prepare)
    void Promise.allSettled(pictures) // Otherwise the browser reports those that fail before their turn.
    for (const [index, upload] of files.entries()) {
      if (removed.has(upload)) continue
      const removal = new Promise<void>(resolve => stopUpload.set(upload, resolve))
      try {
        const picture = await Promise.race([pictures[index], removal])
        if (!picture || removed.has(upload)) continue
        const storing = store(picture, { showFailToast: false })
        await Promise.race([storing, removal])
        if (removed.has(upload)) {
          storing.then(({ ossId }) => quietly(() => deleteOss(ossId))).catch(() => {})
          continue
        }
        const { ossId, url } = await storing
        Object.assign(upload, { ossId, url, status: 'done', message: '' })
        if (!uploads.value.includes(upload)) uploads.value = [...uploads.value, upload]
        reportIds()
      } catch (error) {
        if (removed.has(upload)) continue
        if (!isCancelledCall(error)) failures.push(failureText(error))
        Object.assign(upload, { status: 'failed', message: '上传失败\n点击重试', isLost: isUnanswered(error) && !isCancelledCall(error) })
      }
      triggerRef(uploads)
    }
    runningUploads.value--
    if (failures.length && !hidesFailures) toast(files.length > 1 ? `${failures.length}个文件上传失败` : failures[0] || '上传文件失败')
  }

  function add(chosen: Chosen | Chosen[]) {
    const files = [chosen].flat().map(({ file }): Upload =>
      shallowReactive({ file, isNew: true, isImage: !file || file.type.startsWith('image/') }))
    uploads.value = [...uploads.value, ...files]
    return uploadFiles(files)
  }

  /** Returns false, so that Vant doesn't remove the file itself. */
  async function remove(upload: Upload) {
    if (upload.ossId && upload.isNew && !await deleteOss(upload.ossId).then(() => true, isRecordGone)) return false
    removed.add(upload)
    stopUpload.get(upload)?.()
    uploads.value = uploads.value.filter(other => other !== upload)
    reportIds()
    return false
  }

  onScopeDispose(() => uploads.value.forEach(upload => removed.add(upload)))

  const failures = () => uploads.value.filter(({ status, ossId }) => status === 'failed' && !ossId)
  const retryFailed = () => uploadFiles(failures())
  onAppEvent('userReturned', () => {
    if (failures().length) void retryFailed()
    if (uploads.value.some(isMissing)) void loadFiles(uploads.value.filter(isMissing))
  })
  const waiting = () => failures().filter(waitsForNetwork)
  onScopeDispose(network.on('return', (wasOutage) => {
    if (wasOutage) failures().forEach(upload => (upload.repeats = 0))
    const files = waiting()
    for (const upload of files) upload.repeats = (upload.repeats ?? 0) + 1
    if (files.length) void uploadFiles(files)
  }))
  const files = {
    uploading: computed(() => runningUploads.value > 0),
    failedCount: computed(() => failures().length),
    waitsForNetwork: computed(() => waiting().length > 0),
    refusedCount,
    retry: retryFailed,
    onSent: () => uploads.value.forEach(upload => (upload.isNew = false)),
  }

  return { uploads, files, showStored, add, retry, remove }
}
