/** Reads the definitions of forms, of their rules and of their processes, which come from the server. */
import { asFlag } from '@/utils/answer'
import type { WflowModelDetail } from './api/wflowForm'

const flags = new Set([
  'required', 'fixed', 'logic', 'multiple', 'expanding', 'isPlus', 'isJs', 'enableScan', 'enableHalf', 'showScore', 'showChinese',
  'shouldAdd', 'skipEmpty',
])
/** Rules compare these values with fields, or write them into fields. So they must stay exactly as the server has sent them. */
const rawFields = new Set(['value', 'compareVal'])

/**
 * Reads settings, which the server writes in several ways. "Yes" may be `true`, 1 or "1". A missing setting may be `null`, an empty text,
 * or absent.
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
