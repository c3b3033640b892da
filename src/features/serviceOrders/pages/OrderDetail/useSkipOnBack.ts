import { back, onBackPress, pageStack } from '@/platform/pages'

/** The page below, where the order was made, is done with: back leads past it. */
export function useSkipOnBack(path: string) {
  onBackPress(() => {
    const skips = pageStack.at(-2)?.path === path
    if (skips) void back(2)
    return skips
  })
}
