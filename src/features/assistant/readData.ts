/** What the assistant sends can be anything. One odd value costs that value, never the message around it. */
import type { MessageData } from './api/assistant'
import { asList, asRecord } from '@/utils/shapes'

const lists = ['actionOptions', 'services', 'charges', 'quickReplies', 'specs', 'addresses', 'slots']
const records = ['orderSummary', 'interaction', 'options']
const texts = [
  'content', 'title', 'displayName', 'name', 'label', 'timeRange', 'date', 'defaultPrompt', 'coverImageUrl', 'businessStart', 'businessEnd',
]
/** Goes back to the server as it came, whatever it holds. */
const returned = ['params', 'fieldConfig']

const recordsIn = (value: unknown) => asList<object>(value).filter(entry => typeof entry === 'object')

function readValue(name: string, value: unknown) {
  if (lists.includes(name)) return recordsIn(value).map(readRecord)
  if (name === 'fieldOptions') return recordsIn(value)
  if (returned.includes(name)) return asRecord(value)
  if (records.includes(name)) return readRecord(value)
  if (typeof value === 'object') return undefined
  return texts.includes(name) && value !== undefined ? String(value) : value
}

/** The copy takes along how it came, for the ids that go back with a choice. */
const readRecord = (record: unknown): object =>
  ({ ...asRecord(record), ...Object.fromEntries(Object.entries(asRecord(record)).map(([name, value]) => [name, readValue(name, value)])) })

export const readData = (data: unknown) => readRecord(data) as MessageData
