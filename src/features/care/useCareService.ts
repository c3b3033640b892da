import { reactive } from 'vue'
import { useDraft } from '@/composables/useDraft'
import { useSubmit } from '@/composables/useSubmit'
import { usePageQuery } from '@/platform/pages'
import { readAnswer } from '@/utils/answer'
import { readJson } from '@/utils/readJson'
import { asRecord } from '@/utils/shapes'
import { addUserCareService, listUserCareServices, updateUserCareService, type UserCareService } from './api/userCareService'

/** The form of a new request, or of the one that a list hands over whole. A new one may say by itself what comes of it. */
export function useCareService(empty: Partial<UserCareService>, tell?: () => Promise<unknown>) {
  const { dataInfo } = usePageQuery<{ dataInfo?: string }>()
  const blank: UserCareService = { contactName: '', phone: '', childPhoto: '', remark: '', ...empty }
  const { id, ...known } = readAnswer(asRecord<UserCareService>(readJson(dataInfo)))
  const fields = Object.entries(known).filter(([field, value]) => field in blank && value !== undefined)
  const form = reactive({ ...blank, ...Object.fromEntries(fields) })
  const kind = form.careServiceType ? 'schoolPickup' : 'materialsRent'
  const draft = useDraft(id ? `careService:${id}` : kind, form, { stored: Boolean(id) })
  const submit = useSubmit({
    draft,
    record: () => ({ id, ...form }),
    send: id ? updateUserCareService : addUserCareService,
    stands: id ? 'again' : {
      // One must never be changed into the other.
      name: `careService${form.careServiceType ?? ''}`, list: listUserCareServices,
      by: ['caredPersonName', 'careTime', 'childPhoto', 'contactName', 'phone', 'remark'],
      change: updateUserCareService,
    },
    ...id ? { done: '修改成功' } : tell ? { leave: tell } : { done: '添加成功' },
  })
  return { form, submit, /** Of a stored one: its form tells of it. */ changes: id ? draft : undefined }
}
