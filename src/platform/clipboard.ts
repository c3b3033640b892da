import { modal, toast } from './dialogs'

/** Pages over plain HTTP, as in a test on a phone, have only the old way. */
function copyBySelection(text: string) {
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true })
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  return isCopied
}

/** Returns whether the text was copied. */
export const tryToCopy = (text: string): Promise<boolean> =>
  (navigator.clipboard?.writeText(text) ?? Promise.reject()).then(() => true, () => copyBySelection(text))

/**
 * Returns whether the text was copied. Safari allows that only right after a tap. If a call came in between, the user is asked to tap
 * again.
 */
export async function copyText(text: string, told = '已复制') {
  const isCopied = await tryToCopy(text)
    || ((await modal({ text: '请再点一次“复制”', confirmText: '复制' })).confirm && await tryToCopy(text))
  if (isCopied) toast({ text: told, icon: 'success' })
  return isCopied
}
