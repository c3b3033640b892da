import { useLoader } from '@/composables/useLoader'
import { onPageShow, usePageQuery } from '@/platform/pages'
import { jobKinds, type JobKind } from '@/services/care/jobs'

/** The task that the page is about. It isn't there any more when nobody may see it. */
export function useTask(kind: JobKind) {
  const { id } = usePageQuery<{ id?: string }>()
  const loader = useLoader(async () => (await jobKinds[kind].list()).find(task => task.id === id))
  onPageShow(() => void loader.load())
  return loader
}
