import { pageDialogs, toast } from './dialogs'

/** `navigator.clipboard` is missing on pages over plain HTTP. */
function copyBySelection(text: string) {
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true })
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  return isCopied
}

export const tryToCopy = (text: string): Promise<boolean> =>
  (navigator.clipboard?.writeText(text) ?? Promise.reject()).then(() => true, () => copyBySelection(text))

/** Safari allows copying only right after a tap, so the app may ask for a second tap. */
export async function copyText(text: string, successText = '已复制') {
  const { modal } = pageDialogs()
  let isCopied = await tryToCopy(text)
  if (!isCopied) {
    const { confirm } = await modal({ text: '请再点一次“复制”', confirmText: '复制' })
    if (!confirm) return false
    isCopied = await tryToCopy(text)
  }
  toast(isCopied ? { text: successText, icon: 'success' } : '复制失败')
  return isCopied
}
