import { toValue, type MaybeRefOrGetter } from 'vue'
import type { Community } from '@/api/house'
import { appEvents, onAppEvent, type AppEvents } from '@/platform/appEvents'
import { back, push, topPage, usePage, type QueryValues } from '@/platform/pages'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import type { StoredVisit } from './useVisitStorage'

declare module '@/platform/appEvents' {
  interface AppEvents {
    selectCommunity: (community: Community) => void
  }
}

type Choice = 'selectCommunity' | 'selectHouse' | 'selectSpace' | 'selectProcess' | 'selectFeeCoupon'
type Chosen<Name extends Choice> = Parameters<AppEvents[Name]>

let latestChoice: { name: Choice, chosen: unknown[] } | undefined

export async function returnChoice<Name extends Choice>(name: Name, ...chosen: Chosen<Name>) {
  latestChoice = { name, chosen }
  await back()
  appEvents.emit(name, ...chosen)
}

/** Returns a function that opens the picker page. */
export function useChoice<Name extends Choice>(
  name: Name, take: (...chosen: Chosen<Name>) => unknown, field: MaybeRefOrGetter<string> = '',
) {
  const page = usePage()
  /** Each visit has its own key, because several browser tabs may have a picker open. `forgetClosedPages` removes what nobody took. */
  const key = `kept:choosing:${page.visit}`
  const fieldId = () => `${name} ${toValue(field)}`

  function takeChoice(...chosen: Chosen<Name>) {
    // If the same form is open twice, only the form on top takes the choice.
    const { value } = Object(getStorage(key)) as Partial<StoredVisit>
    if (value !== fieldId() || topPage()?.id !== page.id) return
    removeStorage(key)
    latestChoice = undefined
    take(...chosen)
  }
  if (latestChoice?.name === name) takeChoice(...latestChoice.chosen as Chosen<Name>)
  onAppEvent(name, takeChoice as AppEvents[Name])

  return (path: string, values?: QueryValues) => {
    setStorage(key, { visit: page.visit, value: fieldId() } satisfies StoredVisit)
    void push(path, values)
  }
}
