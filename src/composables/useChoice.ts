import { toValue, type MaybeRefOrGetter } from 'vue'
import type { Community } from '@/api/house'
import { appEvents, onAppEvent, type AppEvents } from '@/platform/appEvents'
import { back, formatAddress, push, topPage, usePage, type QueryValues } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'

declare module '@/platform/appEvents' {
  interface AppEvents {
    /** The community that the user picked on the search page. */
    selectCommunity: (community: Community) => void
  }
}

/** What a field lets the user choose on a page of its own. */
type Choice = 'selectCommunity' | 'selectHouse' | 'selectSpace' | 'selectProcess' | 'selectFeeCoupon'
type Chosen<Name extends Choice> = Parameters<AppEvents[Name]>

const key = 'choosing'
/** A choice that came before the field that asked for it: after a reload the form below the picker begins anew. */
let early: { name: Choice, chosen: unknown[] } | undefined

/** The picker's side: goes back, and tells the field what was chosen. */
export async function answerChoice<Name extends Choice>(name: Name, ...chosen: Chosen<Name>) {
  early = { name, chosen }
  await back()
  appEvents.emit(name, ...chosen)
}

/** The field's side: opens the picker. Of several fields that ask for the same, the one that has opened it hears of the choice. */
export function useChoice<Name extends Choice>(
  name: Name, take: (...chosen: Chosen<Name>) => unknown, field: MaybeRefOrGetter<string> = '',
) {
  const page = usePage()
  const own = () => `${formatAddress(page)} ${name} ${toValue(field)}`

  function hear(...chosen: Chosen<Name>) {
    // The same form may lie open twice, the one below the other.
    if (getStorage(key) !== own() || topPage()?.id !== page.id) return
    removeStorage(key)
    early = undefined
    take(...chosen)
  }
  if (early?.name === name) hear(...early.chosen as Chosen<Name>)
  onAppEvent(name, hear as AppEvents[Name])

  return (path: string, values?: QueryValues) => {
    setStorage(key, own())
    void push(path, values)
  }
}
