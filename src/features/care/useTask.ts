import { shallowRef } from 'vue'
import { onPageShow, usePageQuery } from '@/platform/pages'
import { jobKinds, type JobKind } from './jobs'

/** The task that the page is about. It isn't there any more when somebody else has signed in. */
export function useTask(kind: JobKind) {
  const { id } = usePageQuery<{ id?: string }>()
  const find = () => jobKinds[kind].list().find(task => task.id === id)
  const task = shallowRef(find())
  const reload = () => void (task.value = find())
  onPageShow(reload)
  return { task, reload }
}
