import { onBackPress, pageStack, redirect } from '@/platform/pages'

/** The back button leads to this page, even if another one lies below. */
export function useBackTo(address: string) {
  let hasLeft = false
  onBackPress(() => {
    if (`/${pageStack.at(-2)?.path}` === address) return false
    if (!hasLeft) void redirect(address).catch(() => (hasLeft = false))
    hasLeft = true
    return true
  }, () => true)
}
