import { back, onBackPress, pageStack } from '@/platform/pages'

/** With an unpaid order, the form below isn't finished: it has asked whether the user wants to pay this order first. */
export function useSkipOnBack(formPath: string, isUnpaid: () => boolean) {
  onBackPress(() => {
    const isFormBelow = pageStack.at(-2)?.path === formPath && !isUnpaid()
    if (isFormBelow) void back(2)
    return isFormBelow
  })
}
