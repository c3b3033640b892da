/*
 * Looks up the task that the page's query names among the tasks of one job kind, again whenever
 * the page shows.
 */
import { shallowRef } from 'vue'
import { onPageShow, usePageQuery } from '@/platform/pages'
import { jobKinds, type JobKind } from './jobs'

export function useTask(kind: JobKind) {
  const { id } = usePageQuery<{ id?: string }>()
  const find = () => jobKinds[kind].listTasks().find(task => task.id === id)
  const task = shallowRef(find())
  const reload = () => void (task.value = find())
  onPageShow(reload)
  return { task, reload }
}
