import { toValue, type MaybeRefOrGetter } from 'vue'
import type { Community } from '@/api/house'
import { appEvents, onAppEvent, type AppEvents } from '@/platform/appEvents'
import { back, pageStack, push, topPage, usePage, type QueryValues } from '@/platform/pages'

declare module '@/platform/appEvents' {
  interface AppEvents {
    selectCommunity: (community: Community) => void
  }
}

type Choice = 'selectCommunity' | 'selectHouse' | 'selectSpace' | 'selectProcess' | 'selectFeeCoupon'
type Chosen<Name extends Choice> = Parameters<AppEvents[Name]>

/** After a reload of the picker page, the form loads only when the user goes back to it, so it takes this choice later. */
let latestChoice: { name: Choice, field?: string, formId?: number, chosen: unknown[] } | undefined

export async function returnChoice<Name extends Choice>(name: Name, ...chosen: Chosen<Name>) {
  latestChoice = { name, field: topPage()?.query.field, formId: pageStack.at(-2)?.id, chosen }
  await back()
  appEvents.emit(name, ...chosen)
}

/** Returns a function that opens the picker page. Its address contains the field, so the field is still known after a reload. */
export function useChoice<Name extends Choice>(
  name: Name, take: (...chosen: Chosen<Name>) => unknown, field?: MaybeRefOrGetter<string>,
) {
  const page = usePage()

  function takeChoice() {
    if (latestChoice?.name !== name || latestChoice.formId !== page.id || latestChoice.field !== toValue(field)) return
    const { chosen } = latestChoice
    latestChoice = undefined
    take(...chosen as Chosen<Name>)
  }
  takeChoice()
  onAppEvent(name, takeChoice)

  return (path: string, values?: QueryValues) => void push(path, { ...values, field: toValue(field) })
}
