/*
 * Makes going back lead to a given address, with a redirect unless that page already lies directly
 * below.
 */
import { onBackPress, pageStack, redirect } from '@/platform/pages'

export function useBackTo(address: string) {
  let hasLeft = false
  onBackPress(() => {
    if (`/${pageStack.at(-2)?.path}` === address) return false
    // A failed redirect clears the flag later, so the user can press back again.
    if (!hasLeft) void redirect(address).catch(() => (hasLeft = false))
    hasLeft = true
    return true
  }, () => true)
}
