import { computed, shallowReactive, shallowRef, toRaw, triggerRef, watch, type Ref } from 'vue'
import { useFieldFiles } from '@/components/form/uploads'
import { uploadWflowResource, type WflowResource } from '@/features/workflow/api/wflowResource'
import { toast } from '@/platform/dialogs'
import { compressImage } from '@/platform/media'
import { asList } from '@/utils/shapes'

/** A file of a field: stored, on its way, or failed and waiting for another try. */
export interface ResourceEntry {
  name: string
  size?: number
  /** In percent. */
  progress: number
  status: 'done' | 'uploading' | 'failed'
  file?: File
  /** The address of a picture that was chosen here. */
  objectUrl?: string
  record?: WflowResource
}

/** The files of one field. Its value holds the records of those that are stored, as the store answers them. */
export function useResources(value: Ref<WflowResource[] | null | undefined>, isImg = false) {
  const entries = shallowRef<ResourceEntry[]>([])
  let told: unknown
  watch(value, (records) => {
    if (told && toRaw(records) === told) return // what the field itself has said needs no answer
    entries.value = asList<WflowResource>(records).map(record =>
      shallowReactive({ name: record.name, size: record.size, progress: 100, status: 'done' as const, record }))
  }, { immediate: true })

  function tell() {
    told = entries.value.flatMap(({ record }) => record ?? [])
    value.value = told as WflowResource[]
  }

  async function send(entry: ResourceEntry) {
    Object.assign(entry, { status: 'uploading', progress: 0 })
    triggerRef(entries)
    try {
      const file = isImg ? await compressImage(entry.file!) : entry.file!
      const answer = await uploadWflowResource(file, { isImg, onProgress: progress => void (entry.progress = progress) })
      Object.assign(entry, { status: 'done', progress: 100, record: { ...answer, name: answer.name || entry.name } })
      // Removed meanwhile, it isn't wanted any more.
      if (entries.value.includes(entry)) tell()
    } catch (error) {
      entry.status = 'failed'
      toast(error instanceof Error && error.message ? error.message : '上传失败，请检查网络')
    }
    triggerRef(entries)
  }

  interface Chosen { file?: File, objectUrl?: string }
  function add(chosen: Chosen | Chosen[]) {
    const added = [chosen].flat().map(({ file, objectUrl }): ResourceEntry =>
      shallowReactive({ name: file!.name, size: file!.size, progress: 0, status: 'uploading', file, objectUrl }))
    entries.value = [...entries.value, ...added]
    return Promise.all(added.map(send))
  }

  function remove(entry: ResourceEntry) {
    entries.value = entries.value.filter(other => other !== entry)
    tell()
  }

  const having = (wanted: ResourceEntry['status']) => entries.value.filter(({ status }) => status === wanted)
  useFieldFiles({
    uploading: computed(() => having('uploading').length > 0),
    failed: computed(() => having('failed').length),
    retry: () => Promise.all(having('failed').map(send)),
  })
  return { entries, add, remove, retry: send }
}
