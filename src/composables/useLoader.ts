import { computed, onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import { hideFailure, isRecordGone, keepQuiet, quietly, type ApiError } from '@/api/failures'
import { loadAfterChange, settlingTime, userChanges } from '@/api/userChanges'
import { pageDialogs } from '@/platform/dialogs'
import { onOutdated, useIsPageVisible, useErrorNotice } from '@/platform/pages'
import { isSameValue } from '@/utils/sameValue'

/** "gone": the record no longer exists. Only `useRecord` uses this status. */
export type LoadStatus = 'loading' | 'ready' | 'failed' | 'gone'

/** After a 401, the user is asked to sign in and needs no message. */
export const describeLoadError = (error?: Partial<ApiError>) => error && error.code !== 401 ? error.msg ?? '加载失败' : undefined

/** Returns false if the data couldn't be loaded. Then an error message has appeared. */
export async function ensureLoaded({ status, load }: { status: Ref<LoadStatus>, load: () => Promise<unknown> }) {
  if (status.value !== 'ready') {
    const hideLoading = pageDialogs().showLoading()
    await load()
    hideLoading()
  }
  return status.value === 'ready'
}

/** The returned function returns true if the data will load again, because it doesn't show the user's change yet. */
export function useReloadIfUnchanged(askAgain: () => unknown) {
  let timer: ReturnType<typeof setTimeout>
  onScopeDispose(() => clearTimeout(timer))
  return (before: unknown, after: unknown) => {
    clearTimeout(timer)
    const isUnchanged = isSameValue(before, after)
    if (isUnchanged) timer = setTimeout(() => void quietly(askAgain), settlingTime)
    return isUnchanged
  }
}

/** JSON would leave out the content of a Set or a Map. */
const textOf = (answer: unknown) =>
  JSON.stringify(answer, (_name, value) => value instanceof Set || value instanceof Map ? [...value] : value)

interface LoaderOptions<Data> {
  /** Is shown until the first answer. */
  preview?: Data
  /** Prevents reloading, because the user edits the data. */
  loadOnce?: boolean
  /** Nothing loads until the caller calls `load`. */
  loadLater?: boolean
}

/** If `fetchData` needs arguments, only the caller can call `load`. */
type OptionsFor<Args extends unknown[], Data> = [] extends Args
  ? [options?: LoaderOptions<Data>]
  : [options: LoaderOptions<Data> & { loadLater: true }]

/**
 * Loads the data of a page at once, so everything that `fetchData` uses before its first `await` must be declared above. The data reloads
 * when the page is shown, when an action has failed, and when the network is back.
 */
export function useLoader<Args extends unknown[], Data>(
  fetchData: (...args: Args) => Promise<Data>, ...[{ preview, loadOnce, loadLater } = {}]: OptionsFor<Args, Data>
) {
  const data = shallowRef(preview)
  const status = ref<LoadStatus>('loading')
  const error = shallowRef<Partial<ApiError>>()
  const isOutdated = ref(false)
  let changesBeforeLoading = userChanges.made
  let latestCall = 0
  let latestAnswer: Data | undefined
  let latestText: string | undefined
  let latest: Promise<void>
  let repeat: (() => Promise<void>) | undefined

  const isPageVisible = useIsPageVisible()
  const reloadIfUnchanged = useReloadIfUnchanged(catchUp)
  async function run(args: Args): Promise<void> {
    const thisCall = ++latestCall
    const { made } = userChanges
    isOutdated.value = made > changesBeforeLoading
    try {
      const before = data.value
      const { answer: call, mayBeLate } = loadAfterChange(() => keepQuiet(() => fetchData(...args)))
      const answer = await call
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
      if (status.value === 'loading') status.value = 'failed'
      else if (!isPageVisible()) hideFailure(reason)
      error.value = reason as Partial<ApiError>
      isOutdated.value = false
      // Some servers find a new record only after a moment.
      if (isRecordGone(error.value) && performance.now() - userChanges.at < settlingTime) reloadIfUnchanged(data.value, data.value)
    }
  }
  function load(...args: Args) {
    status.value = 'loading'
    repeat = () => run(args)
    return (latest = repeat())
  }
  /** Loads again even during a call, because that call may have begun before the user's change. */
  function catchUp() {
    if (repeat && !(loadOnce && status.value === 'ready')) return (latest = repeat())
  }
  onOutdated(catchUp, () => Boolean(error.value))
  useErrorNotice(() => data.value === undefined ? undefined : describeLoadError(error.value), () => {
    if (status.value === 'loading') return
    if (status.value === 'failed') status.value = 'loading'
    return catchUp()
  })
  if (!loadLater) void (load as () => Promise<void>)()

  return { data, status, error, failure: computed(() => error.value?.msg), isOutdated, load }
}
