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

/** After a change, a list may still show the old rows for a moment. If it does, it is loaded loadOnce more. */
export function useReloadIfUnchanged(askAgain: () => unknown) {
  let timer: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(timer))
  return (before: unknown, shown: unknown) => {
    clearTimeout(timer)
    if (isSameValue(before, shown)) timer = setTimeout(() => void quietly(askAgain), settlingTime)
  }
}

const textOf = (answer: unknown) =>
  JSON.stringify(answer, (_name, value) => value instanceof Set || value instanceof Map ? [...value] : value)

/**
 * Loads the data of a screen. If `load` is called several times, only the answer to the latest call is used. Until the first answer, the
 * page shows `known`. The data loads again in the background when the page is shown again, when an action on it has failed, and when the
 * network is back. Set `loadOnce` for data that the user edits, such as the record in a form: it doesn't load again.
 */
export function useLoader<Args extends unknown[], Data>(
  ask: (...args: Args) => Promise<Data>, known?: Data, { loadOnce = false } = {},
) {
  const data = shallowRef(known)
  const status = ref<LoadStatus>('loading')
  /** The error of the latest call, if it failed. */
  const error = shallowRef<Partial<ApiError>>()
  /** True while the data loads again after the user has changed something. Until then, a balance on the page may be wrong. */
  const isOutdated = ref(false)
  let changesKnown = userChanges.made
  let count = 0
  /** The latest answer. If the next one has the same text, the old data stays, since the user may have typed into it. */
  let latestAnswer: Data | undefined
  let latestText: string | undefined
  let latest: Promise<void>
  let repeat: (() => Promise<void>) | undefined

  const isSeen = useIsPageVisible()
  const reloadIfUnchanged = useReloadIfUnchanged(() => catchUp())
  async function run(args: Args): Promise<void> {
    const own = ++count
    const { made } = userChanges
    isOutdated.value = made > changesKnown
    try {
      const before = data.value
      const { answer: asked, mayBeLate } = loadAfterChange(() => ask(...args))
      const answer = await asked
      if (own !== count) return latest
      const text = textOf(answer)
      if (text !== latestText || data.value !== latestAnswer || status.value !== 'ready') data.value = latestAnswer = answer
      latestText = text
      error.value = undefined
      status.value = 'ready'
      isOutdated.value = false
      changesKnown = made
      if (mayBeLate) reloadIfUnchanged(before, answer)
    } catch (reason) {
      if (own !== count) return latest
      console.warn('load failed', reason)
      // If loading again fails, the earlier data still shows.
      if (status.value === 'loading') status.value = 'failed'
      else if (!isSeen()) hideFailure(reason)
      error.value = reason as Partial<ApiError>
      isOutdated.value = false
    }
  }
  function load(...args: Args) {
    status.value = 'loading'
    repeat = () => run(args)
    return (latest = repeat())
  }
  // This also runs while the data is loading. The call that is running may have begun before the user's change, so its answer may be old.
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
