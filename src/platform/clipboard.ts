import { toast } from './dialogs'

/** Pages over plain HTTP, as in a test on a phone, have only the old way. */
function copyBySelection(text: string) {
  const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true })
  document.body.append(field)
  field.select()
  document.execCommand('copy')
  field.remove()
}

export async function copyText(text: string) {
  await (navigator.clipboard?.writeText(text) ?? Promise.reject()).catch(() => copyBySelection(text))
  toast({ text: '已复制', icon: 'success' })
}
