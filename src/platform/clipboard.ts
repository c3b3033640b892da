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

/** Answers whether the browser has let the app do it. */
export const tryToCopy = (text: string): Promise<boolean> =>
  (navigator.clipboard?.writeText(text) ?? Promise.reject()).then(() => true, () => copyBySelection(text))

/** Answers whether it was copied. For Safari a tap is over once a server has been asked: then it takes another one. */
export async function copyText(text: string, told = '已复制') {
  const isCopied = await tryToCopy(text)
    || ((await modal({ text: '请再点一次“复制”', confirmText: '复制' })).confirm && await tryToCopy(text))
  if (isCopied) toast({ text: told, icon: 'success' })
  return isCopied
}
