import { back, onBackPress, pageStack } from '@/platform/pages'

export function useSkipOnBack(formPath: string) {
  onBackPress(() => {
    const isFormBelow = pageStack.at(-2)?.path === formPath
    if (isFormBelow) void back(2)
    return isFormBelow
  })
}
