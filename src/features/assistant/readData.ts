/** What the assistant sends can be anything. One odd value costs that value, never the message around it. */
import type { MessageData } from './api/assistant'
import { asList, asRecord } from '@/utils/shapes'

const lists = ['actionOptions', 'services', 'charges', 'quickReplies', 'specs', 'addresses', 'slots']
const records = ['orderSummary', 'interaction', 'options', 'params']
const texts = [
  'content', 'title', 'displayName', 'name', 'label', 'timeRange', 'date', 'defaultPrompt', 'coverImageUrl', 'businessStart', 'businessEnd',
]
/** Some of it goes back to the server as it came. */
const returned = ['selectedFieldData', 'fieldConfig']

const recordsIn = (value: unknown) => asList<object>(value).filter(entry => typeof entry === 'object')

function readValue(name: string, value: unknown) {
  if (lists.includes(name)) return recordsIn(value).map(readRecord)
  if (name === 'fieldOptions') return recordsIn(value)
  if (returned.includes(name)) return asRecord(value)
  if (records.includes(name)) return readRecord(value)
  if (typeof value === 'object') return undefined
  return texts.includes(name) && value !== undefined ? String(value) : value
}

const readRecord = (record: unknown): object =>
  Object.fromEntries(Object.entries(asRecord(record)).map(([name, value]) => [name, readValue(name, value)]))

export const readData = (data: unknown) => readRecord(data) as MessageData
