import { Refusal } from '../http.ts'

interface WithId { id: string | number }

/** The record with this id; without one, the call is refused with these words. */
export function findOrRefuse<Row extends WithId>(records: Row[], id: unknown, refusal = '记录不存在') {
  const record = records.find(record => String(record.id) === String(id))
  if (!record) throw new Refusal(refusal)
  return record
}

/** The id of a new record: one more than the highest, so that a deleted record's id isn't given again. */
export const nextId = (records: WithId[]) => String(1 + Math.max(0, ...records.map(({ id }) => Number(id))))
