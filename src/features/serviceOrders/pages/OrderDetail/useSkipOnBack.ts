import { back, onBackPress, pageStack } from '@/platform/pages'

/** When the user goes back from an order, the app skips the form in which the order was made. */
export function useSkipOnBack(formPath: string) {
  onBackPress(() => {
    const isFormBelow = pageStack.at(-2)?.path === formPath
    if (isFormBelow) void back(2)
    return isFormBelow
  })
}
