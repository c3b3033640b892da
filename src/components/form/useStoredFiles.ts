import { computed, watch, type Ref } from 'vue'
import { storePendingFiles, readPendingFiles } from '@/platform/phoneFiles'
import { userKey } from '@/store/userKey'
import type { Upload } from './useUploads'

/** Stores files on the phone until they have uploaded. If the user opens the same form again, the files are still there. */
export function useStoredFiles(name: string, uploads: Ref<Upload[]>, add: (files: { file: File, objectUrl: string }[]) => unknown) {
  const key = userKey(name)
  const waiting = computed(() => uploads.value.flatMap(({ file, ossId }) => file && !ossId ? [file] : []))
  let isRead = false
  watch(() => waiting.value.length, () => isRead && storePendingFiles(key, waiting.value))

  void readPendingFiles(key).then((files) => {
    isRead = true
    if (files.length) void add(files.map(file => ({ file, objectUrl: URL.createObjectURL(file) })))
    else if (waiting.value.length) void storePendingFiles(key, waiting.value)
  })
}
