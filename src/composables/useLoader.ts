import { computed, onScopeDispose, ref, shallowRef, type Ref } from 'vue'
import { askAfterChange, keepQuiet, quietly, settlingTime, userChanges, type ApiError } from '@/api/request'
import { showLoading } from '@/platform/dialogs'
import { onOutdated, useIsSeen, useTrouble } from '@/platform/pages'
import { isSameValue } from '@/utils/sameValue'

export type LoadStatus = 'loading' | 'ready' | 'failed'

/** Returns the message for data that couldn't be loaded. If the session has ended there is none, since the user is asked to sign in. */
export const troubleOf = (error?: Partial<ApiError>) => error && error.code !== 401 ? error.msg ?? '加载失败' : undefined

/**
 * Loads the data that a button needs, if it is still missing. Returns whether the data has loaded. If it hasn't, the user has been told
 * why.
 */
export async function untilReady({ status, load }: { status: Ref<LoadStatus>, load: () => Promise<unknown> }) {
  if (status.value !== 'ready') {
    const hideLoading = showLoading()
    await load()
    hideLoading()
  }
  return status.value === 'ready'
}

/** After a change, a list may still show the old rows for a moment. If it does, it is loaded once more. */
export function useLateList(askAgain: () => unknown) {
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
 * network is back. Set `once` for data that the user edits, such as the record in a form: it doesn't load again.
 */
export function useLoader<Args extends unknown[], Data>(
  ask: (...args: Args) => Promise<Data>, known?: Data, { once = false } = {},
) {
  const data = shallowRef(known)
  const status = ref<LoadStatus>('loading')
  /** The error of the latest call, if it failed. */
  const error = shallowRef<Partial<ApiError>>()
  /** True while the data loads again after the user has changed something. Until then, a balance on the page may be wrong. */
  const isBehind = ref(false)
  let changesKnown = userChanges.made
  let count = 0
  /** The latest answer. If the next one has the same text, the old data stays, since the user may have typed into it. */
  let latestAnswer: Data | undefined
  let latestText: string | undefined
  let latest: Promise<void>
  let repeat: (() => Promise<void>) | undefined

  const isSeen = useIsSeen()
  const expectMore = useLateList(() => catchUp())
  async function run(args: Args): Promise<void> {
    const own = ++count
    const { made } = userChanges
    isBehind.value = made > changesKnown
    try {
      const before = data.value
      const { answer: asked, mayBeLate } = askAfterChange(() => ask(...args))
      const answer = await asked
      if (own !== count) return latest
      const text = textOf(answer)
      if (text !== latestText || data.value !== latestAnswer || status.value !== 'ready') data.value = latestAnswer = answer
      latestText = text
      error.value = undefined
      status.value = 'ready'
      isBehind.value = false
      changesKnown = made
      if (mayBeLate) expectMore(before, answer)
    } catch (reason) {
      if (own !== count) return latest
      console.warn('load failed', reason)
      // If loading again fails, the earlier data still shows.
      if (status.value === 'loading') status.value = 'failed'
      else if (!isSeen()) keepQuiet(reason)
      error.value = reason as Partial<ApiError>
      isBehind.value = false
    }
  }
  function load(...args: Args) {
    status.value = 'loading'
    repeat = () => run(args)
    return (latest = repeat())
  }
  // This also runs while the data is loading. The call that is running may have begun before the user's change, so its answer may be old.
  function catchUp() {
    if (repeat && !(once && status.value === 'ready')) return (latest = repeat())
  }
  onOutdated(catchUp, () => Boolean(error.value))
  useTrouble(() => data.value === undefined ? undefined : troubleOf(error.value), () => {
    if (status.value === 'loading') return
    if (status.value === 'failed') status.value = 'loading'
    return catchUp()
  })

  return { data, status, error, failure: computed(() => error.value?.msg), isBehind, load }
}
