import { back, onBackPress, pageStack } from '@/platform/pages'

/** Lets "back" skip the page on which the order was made. The user doesn't need that form any more. */
export function useSkipOnBack(path: string) {
  onBackPress(() => {
    const skips = pageStack.at(-2)?.path === path
    if (skips) void back(2)
    return skips
  })
}
