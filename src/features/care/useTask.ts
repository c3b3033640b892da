import { shallowRef } from 'vue'
import { onPageShow, usePageQuery } from '@/platform/pages'
import { jobKinds, type JobKind } from './jobs'

/** Finds the task that the page shows. It is `undefined` if the user has no such task, for example after another user has signed in. */
export function useTask(kind: JobKind) {
  const { id } = usePageQuery<{ id?: string }>()
  const find = () => jobKinds[kind].listTasks().find(task => task.id === id)
  const task = shallowRef(find())
  const reload = () => void (task.value = find())
  onPageShow(reload)
  return { task, reload }
}
