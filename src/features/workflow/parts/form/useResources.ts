import { computed, inject, onScopeDispose, ref, shallowReactive, shallowRef, toRaw, triggerRef, watch, type Ref } from 'vue'
import { preparePicture } from '@/api/oss'
import { formShownKey, useFieldFiles } from '@/components/form/uploads'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { uploadWflowResource, type WflowResource } from '@/features/workflow/api/wflowResource'
import { toast } from '@/platform/dialogs'
import { asList } from '@/utils/shapes'

export interface ResourceEntry {
  name: string
  size?: number
  /** In percent. */
  progress: number
  status: 'done' | 'uploading' | 'failed'
  file?: File
  objectUrl?: string
  record?: WflowResource
}

/** `maxSize` is in MB, and only for pictures. They are measured after the app has made them smaller. */
export function useResources(value: Ref<WflowResource[] | null | undefined>, isImg = false, maxSize = () => Infinity) {
  const entries = shallowRef<ResourceEntry[]>([])
  /** The value that this function has written. Any other value comes from elsewhere, such as a rule. */
  let ownValue: unknown
  watch(value, (records) => {
    if (ownValue && toRaw(records) === ownValue) return
    entries.value = asList<WflowResource>(records).map(record =>
      shallowReactive({ name: record.name, size: record.size, progress: 100, status: 'done' as const, record }))
  }, { immediate: true })

  function writeValue() {
    ownValue = entries.value.flatMap(({ record }) => record ?? [])
    value.value = ownValue as WflowResource[]
  }

  const isOnTop = useIsOnTop()
  const isFormShown = inject(formShownKey, () => true, false)
  const refusedCount = ref(0)
  /**
   * Returns nothing if the user has removed the picture or left the page, or if the picture is refused. Then it leaves the field, because
   * another try would end in the same way.
   */
  async function preparePictureOf(entry: ResourceEntry) {
    const isStillNeeded = () => entries.value.includes(entry)
    const picture = await preparePicture(entry.file!, isStillNeeded)
    if (!isStillNeeded()) return
    if (picture && picture.size <= maxSize() * 2 ** 20) {
      entry.file = picture
      entry.objectUrl ??= URL.createObjectURL(picture)
      return picture
    }
    if (picture) toast(`每张图不超过${maxSize()}MB`)
    refusedCount.value++
    entries.value = entries.value.filter(other => other !== entry)
  }

  async function send(entry: ResourceEntry) {
    Object.assign(entry, { status: 'uploading', progress: 0 })
    triggerRef(entries)
    try {
      const file = isImg ? await preparePictureOf(entry) : entry.file
      if (!file) return
      const answer = await uploadWflowResource(file, { isImg, onProgress: progress => void (entry.progress = progress) })
      Object.assign(entry, { status: 'done', progress: 100, record: { ...answer, name: answer.name || entry.name } })
      // The user may have removed the file during its upload.
      if (entries.value.includes(entry)) {
        writeValue()
        toast({ text: isImg ? '上传图片成功' : '上传成功', lowPriority: true, isStillNeeded: () => isOnTop() && isFormShown() })
      }
    } catch (error) {
      entry.status = 'failed'
      toast(error instanceof Error && error.message ? error.message : '上传失败，请检查网络')
    }
    triggerRef(entries)
  }

  interface Chosen { file?: File }
  function add(chosen: Chosen | Chosen[]) {
    const added = [chosen].flat().map(({ file }): ResourceEntry =>
      shallowReactive({ name: file!.name, size: file!.size, progress: 0, status: 'uploading', file }))
    entries.value = [...entries.value, ...added]
    return Promise.all(added.map(send))
  }

  function remove(entry: ResourceEntry) {
    entries.value = entries.value.filter(other => other !== entry)
    writeValue()
  }

  onScopeDispose(() => (entries.value = []))

  const entriesWith = (wanted: ResourceEntry['status']) => entries.value.filter(({ status }) => status === wanted)
  useFieldFiles({
    uploading: computed(() => entriesWith('uploading').length > 0),
    failedCount: computed(() => entriesWith('failed').length),
    refusedCount,
    retry: () => Promise.all(entriesWith('failed').map(send)),
  })
  return { entries, add, remove, retry: send }
}
