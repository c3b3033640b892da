import { watch, type Ref } from 'vue'

interface CloseWatcher {
  onclose: (() => void) | null
  destroy: () => void
}

/**
 * Before the user's first tap, Chrome's back button skips the app's spare history entries and leaves the app. On Android, a `CloseWatcher`
 * prevents that, because it gets the press first.
 */
export function watchFirstBack(needsSpareEntry: Ref<boolean>, handleBack: () => unknown) {
  const { CloseWatcher } = window as { CloseWatcher?: new () => CloseWatcher }
  if (!CloseWatcher) return
  let watcher: CloseWatcher | undefined
  function open() {
    watcher = new CloseWatcher!()
    watcher.onclose = () => {
      handleBack()
      if (needsSpareEntry.value) open()
    }
  }
  watch(needsSpareEntry, () => {
    watcher?.destroy()
    watcher = undefined
    if (needsSpareEntry.value && !navigator.userActivation.hasBeenActive) open()
  }, { flush: 'sync' })
}
