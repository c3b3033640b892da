import { Refusal } from '../http.ts'

interface WithId { id: string | number }

/** Finds the record with this id. If there is none, the call is refused with these words. */
export function findOrRefuse<Row extends WithId>(records: Row[], id: unknown, refusal = '记录不存在') {
  const record = records.find(record => String(record.id) === String(id))
  if (!record) throw new Refusal(refusal)
  return record
}

/** Returns an id for a new record. It is higher than all others, so no other record has it. */
export const nextId = (records: WithId[]) => String(1 + Math.max(0, ...records.map(({ id }) => Number(id))))
