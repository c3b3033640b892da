/*
 * Keeps the pictures of a field in the phone's file storage, so that they outlast a reload, and
 * clears them when the scope that uses them ends.
 */
import type { UploaderFileListItem } from 'vant'
import { onScopeDispose, ref, type Ref } from 'vue'
import { useStoredFiles } from '@/components/form/useStoredFiles'
import { keepOverReload } from '@/composables/keepOverReload'
import { storePendingFiles } from '@/platform/phoneFiles'
import { userKey } from '@/store/userKey'
import { prepareInField } from './pictures'

/** Like `keepOverReload`, for pictures that the app doesn't upload. */
export function keepPictures(name: string, pictures: Ref<UploaderFileListItem[]>) {
  const areStored = ref(false)
  keepOverReload(name, areStored)
  /** `forgetClosedPages` deletes the files together with this entry. */
  const entry = `kept:${name}`
  const key = userKey(entry)
  // Must follow `keepOverReload`, which brings back the flag after a reload. Without the flag,
  // files under this key are leftovers and are cleared before anything reads them.
  if (!areStored.value) void storePendingFiles(key, [])
  areStored.value = true
  useStoredFiles(entry, pictures, (stored) => {
    pictures.value = [...stored, ...pictures.value]
    return prepareInField(pictures, stored)
  })
  onScopeDispose(() => storePendingFiles(key, []))
}
