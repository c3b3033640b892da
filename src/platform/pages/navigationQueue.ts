/** Lets navigations take effect one after another, and tells the user if one takes long or fails. */
import { ref } from 'vue'
import { toast } from '../dialogs'
import { currentUserMark, setEntryUser } from './history'
import { NavigationError, topPage, type Page } from './openPages'
import { updateSpareEntries } from './spareEntries'

export const isNavigationSlow = ref(false)

let latest: Promise<unknown> = Promise.resolve()
/** Settles after all navigations that have been called so far. */
export const latestNavigation = () => latest

/** If a navigation fails, the user gets a message, so callers needn't show one. */
export function queueNavigation<Result>(navigate: () => Promise<Result>) {
  const userMark = currentUserMark()
  const run = latest.then(async () => {
    setEntryUser(userMark)
    const slowTimer = setTimeout(() => (isNavigationSlow.value = true), 300)
    try {
      return await navigate().finally(() => updateSpareEntries())
    } finally {
      clearTimeout(slowTimer)
      isNavigationSlow.value = false
    }
  })
  latest = run.catch(showNavigationError)
  return run
}

const failures: Partial<Record<NavigationError['reason'], string>> = {
  unknown: '暂未开放',
  closed: '该页面不能从链接打开',
}

export function showNavigationError(error: unknown, showText: (text: string) => unknown = toast) {
  if (!(error instanceof NavigationError)) return console.error('navigation failed', error)
  const text = failures[error.reason]
  if (text) showText(text)
}

export async function isInView({ id }: Pick<Page, 'id'>) {
  await latest
  return topPage()?.id === id
}
