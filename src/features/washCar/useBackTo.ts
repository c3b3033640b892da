import { onBackPress, pageStack, redirect } from '@/platform/pages'

/** Makes the back button open the page with this address, even if the user came from another page. */
export function useBackTo(address: string) {
  let hasLeft = false
  onBackPress(() => {
    // The page below is the right one, so the app goes back as usual.
    if (`/${pageStack.at(-2)?.path}` === address) return false
    if (!hasLeft) void redirect(address).catch(() => (hasLeft = false))
    hasLeft = true
    return true
  }, () => true)
}
