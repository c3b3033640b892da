import type { InjectionKey, Ref } from 'vue'

export interface FormState {
  isSending: Readonly<Ref<boolean>>
  /** The form is sent when its files have uploaded. */
  isUploading: Readonly<Ref<boolean>>
}
export const formStateKey: InjectionKey<FormState> = Symbol('formState')
