import { back, onBackPress, pageStack } from '@/platform/pages'

/** When the user goes back from an order, this leaves out the form in which they made it. They don't need that form any more. */
export function useSkipOnBack(formPath: string) {
  onBackPress(() => {
    const isFormBelow = pageStack.at(-2)?.path === formPath
    if (isFormBelow) void back(2)
    return isFormBelow
  })
}
