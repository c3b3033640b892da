import { shallowRef } from 'vue'
import { onPageShow, usePageQuery } from '@/platform/pages'
import { jobKinds, type JobKind } from './jobs'

/** Finds the user's task with the id in the page's address. `task` is `undefined` if the user has no such task. */
export function useTask(kind: JobKind) {
  const { id } = usePageQuery<{ id?: string }>()
  const find = () => jobKinds[kind].listTasks().find(task => task.id === id)
  const task = shallowRef(find())
  const reload = () => void (task.value = find())
  onPageShow(reload)
  return { task, reload }
}
