import { modal, toast } from './dialogs'

/** Copies with the browser's old command. `navigator.clipboard` is missing on pages over plain HTTP, as in a test on a phone. */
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
 * Copies a text and returns whether that worked. Safari allows it only right after a tap. If the app has waited for the server since then,
 * it asks the user to tap again.
 */
export async function copyText(text: string, successText = '已复制') {
  const isCopied = await tryToCopy(text)
    || ((await modal({ text: '请再点一次“复制”', confirmText: '复制' })).confirm && await tryToCopy(text))
  if (isCopied) toast({ text: successText, icon: 'success' })
  return isCopied
}
