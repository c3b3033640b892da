/** Reads the definitions of forms, of their rules and of their processes, which come from the server. */
import { asFlag } from '@/utils/answer'
import type { WflowModelDetail } from './api/wflowForm'

/** The settings that are either true or false. */
const flags = new Set([
  'required', 'fixed', 'logic', 'multiple', 'expanding', 'isPlus', 'isJs', 'enableScan', 'enableHalf', 'showScore', 'showChinese',
  'shouldAdd', 'skipEmpty',
])
/** Rules compare these values with the user's entries, or write them into fields. So they must stay exactly as the server has sent them. */
const rawFields = new Set(['value', 'compareVal'])

/**
 * Reads settings, which the server writes in several ways. For example, `true` may be 1, "1" or "Y". This function turns them into `true`
 * or `false`, and leaves out settings that are `null`. `name` is the name of the setting, if it has one.
 */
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
