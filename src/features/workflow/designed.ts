/** Reads what was designed on the service: forms, their rules and their processes. */
import { asFlag } from '@/utils/answer'
import type { WflowModelDetail } from './api/wflowForm'

const flags = new Set([
  'required', 'fixed', 'logic', 'multiple', 'expanding', 'isPlus', 'isJs', 'enableScan', 'enableHalf', 'showScore', 'showChinese',
  'shouldAdd', 'skipEmpty',
])
/** Rules compare with these values, or write them into a form. So they stay exactly as they came. */
const rawFields = new Set(['value', 'compareVal'])

/** Services write "yes" as `true`, 1 or "1", and a missing setting as `null`, as an empty text, or not at all. */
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
