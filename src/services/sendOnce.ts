import { isUnanswered, type Quietly } from '@/api/request'
import type { PageRequest } from '@/composables/usePagedRows'
import { getStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { ownKey } from '@/store/ownKey'
import { asRecord } from '@/utils/shapes'

type ListPage = (page: PageRequest, quietly?: Quietly) => Promise<{ rows: { id?: string | number }[] }>

/** What a list of the user's own holds, as `sendOnce` asks it. */
export const idsOf = (list: ListPage) => async (quietly?: Quietly) =>
  (await list({ pageNum: 1, pageSize: 100 }, quietly)).rows.map(({ id }) => String(id))

interface Unanswered {
  /** What its list held before. */
  before: string[]
  text: string
}

/** What nobody has answered. A restart of the app must not send it again. */
const unanswered = () => asRecord<Record<string, Unanswered>>(getStorage(ownKey('unanswered')))
function note(name: string, sent?: Unanswered) {
  const others = Object.entries(unanswered()).filter(([other]) => other !== name).slice(-20)
  setStorage(ownKey('unanswered'), Object.fromEntries(sent ? [...others, [name, sent]] : others))
}

/**
 * Sends what costs something and must not arrive twice: when its answer is lost, the list that it joins tells whether it
 * has arrived, then and before the same is sent again. Answers whether it was an earlier one that had arrived, and then
 * "another" if its text was different: what the user has written since must stay.
 */
export async function sendOnce(
  name: string, listIds: (quietly?: Quietly) => Promise<string[]>, send: () => Promise<unknown>, text = '',
) {
  async function findArrived(quietly?: Quietly) {
    const sent = unanswered()[name]
    if (!sent || (await listIds(quietly)).every(id => sent.before.includes(id))) return
    note(name)
    return sent
  }

  const earlier = await findArrived()
  if (earlier) return earlier.text === text ? 'same' : 'another'
  const isRepeated = name in unanswered()
  if (!isRepeated) note(name, { before: await listIds(), text })
  try {
    await send()
  } catch (error) {
    if (!isUnanswered(error)) {
      if (!isRepeated) note(name)
      throw error
    }
    for (let asked = 0; asked < 3; asked++) {
      await wait(1000)
      if (await findArrived({ quiet: true }).catch(() => undefined)) return false
    }
    throw error
  }
  note(name)
  return false
}
