import { back, onBackPress, pageStack } from '@/platform/pages'

/** The order was made on the page below, which isn't needed any more: back skips it. */
export function useSkipOnBack(path: string) {
  onBackPress(() => {
    const skips = pageStack.at(-2)?.path === path
    if (skips) void back(2)
    return skips
  })
}
