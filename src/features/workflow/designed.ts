import { asFlag } from '@/utils/answer'
import type { WflowModelDetail } from './api/wflowForm'

const flags = new Set([
  'required', 'fixed', 'logic', 'multiple', 'expanding', 'isPlus', 'isJs', 'enableScan', 'enableHalf', 'showScore', 'showChinese',
  'shouldAdd', 'skipEmpty',
])
/** These values must stay exactly as the server has sent them, because rules compare them with the user's entries. */
const rawFields = new Set(['value', 'compareVal'])

/** Turns flags such as 1, "1" and "Y" into `true`, and removes settings that are `null`. */
export function readSettings<Settings>(settings: Settings, name = ''): Settings {
  if (flags.has(name)) return asFlag(settings) as Settings
  if (rawFields.has(name) || Object(settings) !== settings) return settings
  if (Array.isArray(settings)) return settings.map(entry => readSettings(entry)) as Settings
  const set = Object.entries(settings as object).filter(([, value]) => value !== null)
  return Object.fromEntries(set.map(([field, value]) => [field, readSettings(value, field)])) as Settings
}

type Design = Partial<Pick<WflowModelDetail, 'formItems' | 'formConfig' | 'process'>>
export function readDesign<Answer extends Design>(answer: Answer): Answer {
  const { formItems, formConfig, process } = answer
  return { ...answer, formItems: readSettings(formItems), formConfig: readSettings(formConfig), process: readSettings(process) }
}
