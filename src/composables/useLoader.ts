import { computed, onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import { loadAfterChange, hideFailure, quietly, settlingTime, userChanges, type ApiError } from '@/api/request'
import { showLoading } from '@/platform/dialogs'
import { onOutdated, useIsPageVisible, useErrorNotice } from '@/platform/pages'
import { isSameValue } from '@/utils/sameValue'

export type LoadStatus = 'loading' | 'ready' | 'failed'

/** Returns the message for data that couldn't be loaded. If the session has ended there is none, since the user is asked to sign in. */
export const describeLoadError = (error?: Partial<ApiError>) => error && error.code !== 401 ? error.msg ?? '加载失败' : undefined

/**
 * Loads the data that a button needs, if it is still missing. Returns whether the data has loaded. If it hasn't, the user has been told
 * why.
 */
export async function ensureLoaded({ status, load }: { status: Ref<LoadStatus>, load: () => Promise<unknown> }) {
  if (status.value !== 'ready') {
    const hideLoading = showLoading()
    await load()
    hideLoading()
  }
  return status.value === 'ready'
}

/**
 * After a change, the server may still send the old list for a moment. This returns a function that compares the list before and after the
 * change. If both are the same, it loads the list once more a little later.
 */
export function useReloadIfUnchanged(askAgain: () => unknown) {
  let timer: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(timer))
  return (before: unknown, after: unknown) => {
    clearTimeout(timer)
    if (isSameValue(before, after)) timer = setTimeout(() => void quietly(askAgain), settlingTime)
  }
}

/** Returns an answer as text, to compare it with another one. JSON would leave out the content of a Set or a Map, so they become lists. */
const textOf = (answer: unknown) =>
  JSON.stringify(answer, (_name, value) => value instanceof Set || value instanceof Map ? [...value] : value)

/**
 * Holds the data of a page. The page calls `load` first. After that, the data loads again in the background when the page is shown again,
 * when an action on it has failed, and when the network is back.
 * - `known` is shown until the first answer.
 * - `loadOnce` is for data that the user edits, such as the record in a form. Once loaded, it doesn't load again.
 */
export function useLoader<Args extends unknown[], Data>(
  ask: (...args: Args) => Promise<Data>, known?: Data, { loadOnce = false } = {},
) {
  const data = shallowRef(known)
  const status = ref<LoadStatus>('loading')
  /** The error of the latest call, if it failed. */
  const error = shallowRef<Partial<ApiError>>()
  /** True while the data loads again after the user has changed something. During this time, a balance on the page may be wrong. */
  const isOutdated = ref(false)
  /** The number of changes that the user had made before the present data was loaded. */
  let changesBeforeLoading = userChanges.made
  let latestCall = 0
  /** The latest answer that was put into `data`. An equal one doesn't replace it, since the user may have typed into it. */
  let latestAnswer: Data | undefined
  let latestText: string | undefined
  let latest: Promise<void>
  let repeat: (() => Promise<void>) | undefined

  const isPageVisible = useIsPageVisible()
  const reloadIfUnchanged = useReloadIfUnchanged(() => catchUp())
  async function run(args: Args): Promise<void> {
    const thisCall = ++latestCall
    const { made } = userChanges
    isOutdated.value = made > changesBeforeLoading
    try {
      const before = data.value
      const { answer: call, mayBeLate } = loadAfterChange(() => ask(...args))
      const answer = await call
      // Only the answer to the latest call counts.
      if (thisCall !== latestCall) return latest
      const text = textOf(answer)
      if (text !== latestText || data.value !== latestAnswer || status.value !== 'ready') data.value = latestAnswer = answer
      latestText = text
      error.value = undefined
      status.value = 'ready'
      isOutdated.value = false
      changesBeforeLoading = made
      if (mayBeLate) reloadIfUnchanged(before, answer)
    } catch (reason) {
      if (thisCall !== latestCall) return latest
      console.warn('load failed', reason)
      // If loading in the background fails, the earlier data still shows. Then the user gets a message only while they see the page.
      if (status.value === 'loading') status.value = 'failed'
      else if (!isPageVisible()) hideFailure(reason)
      error.value = reason as Partial<ApiError>
      isOutdated.value = false
    }
  }
  function load(...args: Args) {
    status.value = 'loading'
    repeat = () => run(args)
    return (latest = repeat())
  }
  /**
   * Loads the data again in the background, even if a call is still running. That call may have begun before the user's change, so its
   * answer may be old.
   */
  function catchUp() {
    if (repeat && !(loadOnce && status.value === 'ready')) return (latest = repeat())
  }
  onOutdated(catchUp, () => Boolean(error.value))
  useErrorNotice(() => data.value === undefined ? undefined : describeLoadError(error.value), () => {
    if (status.value === 'loading') return
    if (status.value === 'failed') status.value = 'loading'
    return catchUp()
  })

  return { data, status, error, failure: computed(() => error.value?.msg), isBehind: isOutdated, load }
}
