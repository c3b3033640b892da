import { isUnanswered } from '@/api/request'
import { useLoader } from '@/composables/useLoader'
import { getEnableRecallNodes, getTaskNodeSettings, type TaskAction, type WflowTaskSettings } from '@/features/workflow/api/wflowTask'
import { toast } from '@/platform/dialogs'

interface Demands extends WflowTaskSettings {
  /** Where it can be sent back to. */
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

/** A service that refuses again and again to tell what a task asks for judges by itself: some have no answer for some steps. */
const patience = 2

/** What an action on a task asks for. Nobody agrees before it is known; once the task is over, nobody asks for it again. */
export function useDemands(instanceId: string) {
  const refusals: Record<string, number> = {}
  const askSettings = (taskId: string) => getTaskNodeSettings(taskId).catch((error): WflowTaskSettings => {
    const before = refusals[taskId] ?? 0
    if (!isUnanswered(error)) refusals[taskId] = before + 1
    if (isUnanswered(error) || before < patience) throw error
    return {}
  })
  return useLoader(async (action: TaskAction, taskId: string | null): Promise<Demands> => {
    if (!taskId) return {}
    if (action === 'recall') return { steps: await listSteps(instanceId, taskId) }
    return ['agree', 'complete', 'refuse'].includes(action) ? askSettings(taskId) : {}
  }, undefined, { once: true })
}
