import { reactive } from 'vue'
import { useDraft } from '@/composables/useDraft'
import { useSubmit } from '@/composables/useSubmit'
import { usePageQuery } from '@/platform/pages'
import { readAnswer } from '@/utils/answer'
import { readJson } from '@/utils/readJson'
import { asRecord } from '@/utils/shapes'
import { addUserCareService, listUserCareServices, updateUserCareService, type UserCareService } from './api/userCareService'

/**
 * The form of a request. It is a new one, or an earlier one that a list has passed to this page. After a new request, `showResult` can open
 * a page instead of going back.
 */
export function useCareService(empty: Partial<UserCareService>, showResult?: () => Promise<unknown>) {
  const { dataInfo } = usePageQuery<{ dataInfo?: string }>()
  const blank: UserCareService = { contactName: '', phone: '', childPhoto: '', remark: '', ...empty }
  const { id, ...known } = readAnswer(asRecord<UserCareService>(readJson(dataInfo)))
  const fields = Object.entries(known).filter(([field, value]) => field in blank && value !== undefined)
  const form = reactive({ ...blank, ...Object.fromEntries(fields) })
  const kind = form.careServiceType ? 'schoolPickup' : 'materialsRent'
  const draft = useDraft(id ? `careService:${id}` : kind, form, { editsRecord: Boolean(id) })
  const submit = useSubmit({
    draft,
    getEntries: () => ({ id, ...form }),
    send: id ? updateUserCareService : addUserCareService,
    ifAnswerLost: id ? 'sendAgain' : {
      // Each kind of request has its own name here, so that sending one kind never replaces a request of the other.
      name: `careService${form.careServiceType ?? ''}`, list: listUserCareServices,
      identifyBy: ['caredPersonName', 'careTime', 'childPhoto', 'contactName', 'phone', 'remark'],
      change: updateUserCareService,
    },
    ...!id && showResult ? { leave: showResult } : { successToast: id ? '修改成功' : '添加成功' },
  })
  return { form, submit, /** The unsent changes of an earlier request, for its form. */ changes: id ? draft : undefined }
}
