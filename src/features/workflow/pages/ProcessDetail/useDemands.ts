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

/** What an action on a task asks for. Nobody agrees before it is known; once the task is over, nobody asks for it again. */
export const useDemands = (instanceId: string) => useLoader(async (action: TaskAction, taskId: string | null): Promise<Demands> => {
  if (!taskId) return {}
  if (action === 'recall') return { steps: await listSteps(instanceId, taskId) }
  return ['agree', 'complete', 'refuse'].includes(action) ? getTaskNodeSettings(taskId) : {}
}, undefined, { once: true })
