import { computed, watch, type Ref } from 'vue'
import { storePendingFiles, readPendingFiles } from '@/platform/phoneFiles'
import { userKey } from '@/store/userKey'
import type { Upload } from './useUploads'

/** Stores files on the phone until they have uploaded, so that they are there when the user opens the form again. */
export function useStoredFiles(name: string, uploads: Ref<Upload[]>, add: (files: { file: File, objectUrl: string }[]) => unknown) {
  const key = userKey(name)
  const pending = computed(() => uploads.value.flatMap(({ file, ossId }) => file && !ossId ? [file] : []))
  /** Until the stored files have been read, nothing is stored, since that would delete them. */
  let isRead = false
  watch(() => pending.value.length, () => isRead && storePendingFiles(key, pending.value))

  void readPendingFiles(key).then((files) => {
    isRead = true
    if (files.length) void add(files.map(file => ({ file, objectUrl: URL.createObjectURL(file) })))
    else if (pending.value.length) void storePendingFiles(key, pending.value)
  })
}
