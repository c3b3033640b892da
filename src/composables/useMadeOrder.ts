import { toast } from '@/platform/dialogs'
import type { Page } from '@/platform/pages'
import { sendOnce, type Arrival } from '@/services/sendOnce'
import { markWhole } from '@/services/unanswered'
import { ownKey } from '@/store/ownKey'
import { deepClone } from '@/utils/shapes'
import { useVisitStorage } from './useVisitStorage'

interface Made<Wanted> {
  id: string
  /** What it was made for, whatever its form holds by now; earlier releases didn't keep that. */
  wanted?: Wanted
}

/** What the service has answered to wishes, for whoever has left while they were sent, and sends them again. */
const numbers = new Map<string, string | undefined>()

/**
 * The order that this visit to a page has made and that isn't paid yet. It is known by its number, and by exactly what it was
 * made for: no other one is ever taken for it, however alike they look. It may belong to a page below, its `owner`.
 */
export function useMadeOrder<Wanted extends object, Order extends { id?: string }>(
  create: (wanted: Wanted) => Promise<string | undefined>, arrival: Arrival<Wanted, Order>, numberOf = ({ id }: Order) => id,
  owner?: Page,
) {
  const storage = useVisitStorage<Made<Wanted>>(`${arrival.name}:held`, owner)
  let made = storage.kept
  const mark = (wanted: Wanted) => markWhole(wanted, arrival.byApp)
  const keyOf = (wanted: Wanted) => `${ownKey(arrival.name)}:${mark(wanted)}`

  return {
    /** Its number, where there is one, or only if it is for this. */
    find: (wanted?: Wanted) => !wanted || (made?.wanted && mark(made.wanted) === mark(wanted)) ? made?.id : undefined,
    wanted: () => made?.wanted,
    /** The number of the latest one for exactly this, from whichever visit: who left too soon never saw it. */
    findLeft: (wanted: Wanted) => numbers.get(keyOf(wanted)),
    /** Answers the new one's number; nothing when there is none, which the user knows. */
    async make(wanted: Wanted) {
      const key = keyOf(wanted)
      const stands = await sendOnce(wanted, async sent => void numbers.set(key, await create(sent)), arrival)
      const id = typeof stands === 'object' ? numberOf(stands) : stands ? numbers.get(key) : undefined
      if (id) storage.keep(made = { id, wanted: deepClone(wanted) })
      else if (stands) toast('订单已提交，请在订单中查看')
      return id
    },
    release() {
      made = undefined
      storage.forget()
    },
  }
}
