import { watch, type Ref } from 'vue'

interface CloseWatcher {
  onclose: (() => void) | null
  destroy: () => void
}

/**
 * Before the first tap, Chrome's back button skips the app's spare entries and leaves the app. On Android, a `CloseWatcher` is asked
 * first.
 */
export function watchFirstBack(isAwaited: Ref<boolean>, takeBack: () => unknown) {
  const { CloseWatcher } = window as { CloseWatcher?: new () => CloseWatcher }
  if (!CloseWatcher) return
  let watcher: CloseWatcher | undefined
  function open() {
    watcher = new CloseWatcher!()
    watcher.onclose = () => {
      takeBack()
      if (isAwaited.value) open()
    }
  }
  watch(isAwaited, () => {
    watcher?.destroy()
    watcher = undefined
    if (isAwaited.value && !navigator.userActivation.hasBeenActive) open()
  }, { flush: 'sync' })
}
