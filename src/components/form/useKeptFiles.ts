import { computed, watch, type Ref } from 'vue'
import { keepFiles, keptFiles } from '@/platform/phoneFiles'
import { ownKey } from '@/store/ownKey'
import type { Upload } from './useUploads'

/** Stores files on the phone until they have uploaded. If the user opens the same form again, the files are still there. */
export function useKeptFiles(name: string, uploads: Ref<Upload[]>, add: (files: { file: File, objectUrl: string }[]) => unknown) {
  const key = ownKey(name)
  const waiting = computed(() => uploads.value.flatMap(({ file, ossId }) => file && !ossId ? [file] : []))
  let isRead = false
  watch(() => waiting.value.length, () => isRead && keepFiles(key, waiting.value))

  void keptFiles(key).then((files) => {
    isRead = true
    if (files.length) void add(files.map(file => ({ file, objectUrl: URL.createObjectURL(file) })))
    else if (waiting.value.length) void keepFiles(key, waiting.value)
  })
}
