import { toValue, type MaybeRefOrGetter } from 'vue'
import type { Community } from '@/api/house'
import { appEvents, onAppEvent, type AppEvents } from '@/platform/appEvents'
import { back, formatAddress, push, topPage, usePage, type QueryValues } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'

declare module '@/platform/appEvents' {
  interface AppEvents {
    /** Sent when the user has chosen a community on the search page. */
    selectCommunity: (community: Community) => void
  }
}

/** The events with which a picker page sends the user's choice to the field that opened it. */
type Choice = 'selectCommunity' | 'selectHouse' | 'selectSpace' | 'selectProcess' | 'selectFeeCoupon'
type Chosen<Name extends Choice> = Parameters<AppEvents[Name]>

const key = 'choosing'
/** The user's choice, if the field doesn't exist yet. After a reload, the picker page is created first, and the form below it last. */
let early: { name: Choice, chosen: unknown[] } | undefined

/** The picker page calls this. It closes the page and sends the choice to the field. */
export async function returnChoice<Name extends Choice>(name: Name, ...chosen: Chosen<Name>) {
  early = { name, chosen }
  await back()
  appEvents.emit(name, ...chosen)
}

/** The field calls this. It returns a function that opens the picker page. Only the field that opened the picker gets the choice. */
export function useChoice<Name extends Choice>(
  name: Name, take: (...chosen: Chosen<Name>) => unknown, field: MaybeRefOrGetter<string> = '',
) {
  const page = usePage()
  const own = () => `${formatAddress(page)} ${name} ${toValue(field)}`

  function takeChoice(...chosen: Chosen<Name>) {
    // The same form may be open twice. Only the one that opened the picker takes the choice.
    if (getStorage(key) !== own() || topPage()?.id !== page.id) return
    removeStorage(key)
    early = undefined
    take(...chosen)
  }
  if (early?.name === name) takeChoice(...early.chosen as Chosen<Name>)
  onAppEvent(name, takeChoice as AppEvents[Name])

  return (path: string, values?: QueryValues) => {
    setStorage(key, own())
    void push(path, values)
  }
}
