import { computed, onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import { askAfterChange, changes, quietly, settling, type ApiError } from '@/api/request'
import { showLoading } from '@/platform/dialogs'
import { onOutdated, useIsSeen, useTrouble } from '@/platform/pages'
import { isSameValue } from '@/utils/sameValue'

export type LoadStatus = 'loading' | 'ready' | 'failed'

/** Why something isn't up to date; who has to sign in again is asked to. */
export const troubleOf = (error?: Partial<ApiError>) => error && error.code !== 401 ? error.msg ?? '加载失败' : undefined

/** Waits for what a button needs, and answers whether it has come; why it hasn't, the user knows by then. */
export async function untilReady({ status, load }: { status: Ref<LoadStatus>, load: () => Promise<unknown> }) {
  if (status.value !== 'ready') {
    const hideLoading = showLoading()
    await load()
    hideLoading()
  }
  return status.value === 'ready'
}

/** Loads again what may be out of date. Where something else lies over it, a failure isn't told: the user is busy with that. */
export function useCatchUp(catchUp: () => unknown, isMissing: () => boolean) {
  const isSeen = useIsSeen()
  onOutdated(() => isSeen() ? catchUp() : quietly(catchUp), isMissing)
}

/** Lists may show a change later than its record: one that still shows what was there before is asked once more. */
export function useLateList(askAgain: () => unknown) {
  let timer: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(timer))
  return (before: unknown, shown: unknown) => {
    clearTimeout(timer)
    if (isSameValue(before, shown)) timer = setTimeout(() => void quietly(askAgain), settling)
  }
}

const textOf = (answer: unknown) =>
  JSON.stringify(answer, (_name, value) => value instanceof Set || value instanceof Map ? [...value] : value)

/**
 * Loads what a screen shows. Of several runs the latest one counts, whatever the order of their answers, and who waits for an
 * earlier one waits for it. What is `known` already shows until the first one. When the page is shown again, an action on it has
 * failed, or the network is back, the latest run is repeated in silence; what the user goes on with, such as what fills a form,
 * comes only `once`.
 */
export function useLoader<Args extends unknown[], Data>(
  ask: (...args: Args) => Promise<Data>, known?: Data, { once = false } = {},
) {
  const data = shallowRef(known)
  const status = ref<LoadStatus>('loading')
  /** Why the latest run has failed. */
  const error = shallowRef<Partial<ApiError>>()
  /** The user has changed something since the latest answer, and the next one is on its way: a balance is no longer what it was. */
  const isBehind = ref(false)
  let changesKnown = changes.made
  let count = 0
  /**
   * The latest answer, and what it said: one that says the same changes nothing, least of all what the user has typed into it,
   * unless the page has put something else in its place.
   */
  let given: Data | undefined
  let said: string | undefined
  let latest: Promise<void>
  let repeat: (() => Promise<void>) | undefined

  const expectMore = useLateList(() => catchUp())
  async function run(args: Args): Promise<void> {
    const own = ++count
    const { made } = changes
    isBehind.value = made > changesKnown
    try {
      const before = data.value
      const { answer: asked, mayBeLate } = askAfterChange(() => ask(...args))
      const answer = await asked
      if (own !== count) return latest
      const text = textOf(answer)
      if (text !== said || data.value !== given || status.value !== 'ready') data.value = given = answer
      said = text
      error.value = undefined
      status.value = 'ready'
      isBehind.value = false
      changesKnown = made
      if (mayBeLate) expectMore(before, answer)
    } catch (reason) {
      if (own !== count) return latest
      console.warn('load failed', reason)
      // What a repeated run doesn't get still shows as it was.
      if (status.value === 'loading') status.value = 'failed'
      error.value = reason as Partial<ApiError>
      isBehind.value = false
    }
  }
  function load(...args: Args) {
    status.value = 'loading'
    repeat = () => run(args)
    return (latest = repeat())
  }
  // Also while a run is under way: it may have been asked for before the change.
  function catchUp() {
    if (repeat && !(once && status.value === 'ready')) return (latest = repeat())
  }
  useCatchUp(catchUp, () => Boolean(error.value))
  useTrouble(() => data.value === undefined ? undefined : troubleOf(error.value), () => {
    if (status.value === 'loading') return
    if (status.value === 'failed') status.value = 'loading'
    return catchUp()
  })

  return { data, status, error, failure: computed(() => error.value?.msg), isBehind, load }
}
