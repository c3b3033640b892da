import { computed, watch, type Ref } from 'vue'
import { storePendingFiles, readPendingFiles } from '@/platform/phoneFiles'
import { userKey } from '@/store/userKey'
import type { Upload } from './useUploads'

export function useStoredFiles(
  name: string, uploads: Ref<Pick<Upload, 'file' | 'ossId'>[]>, add: (files: { file: File }[]) => unknown,
) {
  const key = userKey(name)
  const pending = computed(() => uploads.value.flatMap(({ file, ossId }) => file && !ossId ? [file] : []))
  /** If new files were stored before the old ones have been read, the old ones would be lost. */
  let isRead = false
  watch(() => pending.value.length, () => isRead && storePendingFiles(key, pending.value))

  void readPendingFiles(key).then((files) => {
    isRead = true
    if (files.length) void add(files.map(file => ({ file })))
    else if (pending.value.length) void storePendingFiles(key, pending.value)
  })
}
