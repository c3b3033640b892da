import { isUnanswered } from '@/api/failures'
import { useLoader } from '@/composables/useLoader'
import { getEnableRecallNodes, getTaskNodeSettings, type TaskAction, type WflowTaskSettings } from '@/features/workflow/api/wflowTask'
import { toast } from '@/platform/dialogs'

interface Demands extends WflowTaskSettings {
  steps?: { nodeId: string, nodeName: string }[]
}

async function listSteps(instanceId: string, taskId: string) {
  try {
    return await getEnableRecallNodes({ instanceId, taskId })
  } catch (error) {
    toast('获取可回退节点失败')
    throw error
  }
}

/** After the server has refused to send a task's settings this many times, the user can decide without them. */
const mostRefusals = 2

/** The data isn't loaded again in the background, because that would fail once the task has been decided. */
export function useDemands(instanceId: string) {
  const refusals: Record<string, number> = {}
  const loadSettings = (taskId: string) => getTaskNodeSettings(taskId).catch((error): WflowTaskSettings => {
    const refusalsBefore = refusals[taskId] ?? 0
    if (!isUnanswered(error)) refusals[taskId] = refusalsBefore + 1
    if (isUnanswered(error) || refusalsBefore < mostRefusals) throw error
    return {}
  })
  return useLoader(async (action: TaskAction, taskId: string | null): Promise<Demands> => {
    if (!taskId) return {}
    if (action === 'recall') return { steps: await listSteps(instanceId, taskId) }
    return ['agree', 'complete', 'refuse'].includes(action) ? loadSettings(taskId) : {}
  }, { loadOnce: true, loadLater: true })
}
