import { appEvents } from '@/platform/appEvents'

interface PromptOptions {
  title?: string
  placeholder?: string
  defaultValue?: string
  inputType?: string
  confirmText?: string
  cancelText?: string
  /** Returns true if the text is valid, and otherwise the error message. */
  validate?: (text: string) => boolean | string
}

interface PromptResult {
  confirm: boolean
  content: string
}

export interface PromptRequest extends PromptOptions {
  /** The component that shows the dialog calls this immediately, so a missing call means that the open page doesn't have the component. */
  accept: () => void
  resolve: (result: PromptResult) => void
}

declare module '@/platform/appEvents' {
  interface AppEvents {
    GLOBAL_PROMPT_MODAL_SHOW: (request: PromptRequest) => void
  }
}

export function showPromptModal(options: PromptOptions) {
  return new Promise<PromptResult>((resolve) => {
    let accepted = false
    appEvents.emit('GLOBAL_PROMPT_MODAL_SHOW', { ...options, accept: () => (accepted = true), resolve })
    if (accepted) return
    console.warn('[showPromptModal] 当前页未挂载 global-prompt-modal')
    resolve({ confirm: false, content: '' })
  })
}
