import { Refusal, type Call } from '../http.ts'
import type { World } from '../world.ts'

interface WithId { id: string | number }

export function findOrRefuse<Row extends WithId>(records: Row[], id: unknown, refusal = '记录不存在') {
  const record = records.find(record => String(record.id) === String(id))
  if (!record) throw new Refusal(refusal)
  return record
}

/** Finds a record of the user who makes the call. */
export const findOwn = <Row extends WithId & { userId: string }>(records: Row[], { user }: Call, id: unknown, refusal?: string) =>
  findOrRefuse(records.filter(({ userId }) => userId === user.userId), id, refusal)

/**
 * Each world counts its own orders. No two of them ever get the same number, even if the records of the first one no longer exist, so the
 * counts aren't among the records.
 */
export function countFrom(first: number) {
  const counts = new WeakMap<World, number>()
  return (world: World) => {
    const number = counts.get(world) ?? first
    counts.set(world, number + 1)
    return number
  }
}

export const nextId = (records: WithId[]) => String(1 + Math.max(0, ...records.map(({ id }) => Number(id))))
