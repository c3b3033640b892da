/*
 * Sets up the form, the draft and the submission for a care service, both for a new one and for
 * editing. The page address may carry an earlier record as JSON, and its `id` decides which of the
 * two applies. The form must be filled before changes are tracked, or the earlier values would
 * count as changes.
 */
import { reactive } from 'vue'
import { trackChanges } from '@/composables/trackChanges'
import { useDraft } from '@/composables/useDraft'
import { useSubmit } from '@/composables/useSubmit'
import { usePageQuery } from '@/platform/pages'
import { readAnswer } from '@/utils/answer'
import { readJson } from '@/utils/readJson'
import { asRecord } from '@/utils/shapes'
import { addUserCareService, listUserCareServices, updateUserCareService, type UserCareService } from './api/userCareService'

export function useCareService(empty: Partial<UserCareService>, showResult?: () => Promise<unknown>) {
  const { dataInfo } = usePageQuery<{ dataInfo?: string }>()
  const blank: UserCareService = { contactName: '', phone: '', childPhoto: '', remark: '', ...empty }
  const { id, ...earlier } = readAnswer(asRecord<UserCareService>(readJson(dataInfo)))
  // Fields that the form doesn't know are dropped, and undefined ones don't replace the blank
  // defaults.
  const fields = Object.entries(earlier).filter(([field, value]) => field in blank && value !== undefined)
  const form = reactive({ ...blank, ...Object.fromEntries(fields) })
  const kind = form.careServiceType ? 'schoolPickup' : 'materialsRent'
  const findChanges = trackChanges(form)
  // An edited record gets a draft of its own by id, while new ones share one draft per kind.
  const draft = useDraft(id ? `careService:${id}` : kind, form, { editsRecord: Boolean(id) })
  const submit = useSubmit({
    draft,
    // An edit sends the id and the changed fields, a new record the whole form.
    getEntries: () => ({ id, ...id ? findChanges() : form }),
    send: id ? updateUserCareService : addUserCareService,
    ifAnswerLost: id ? 'sendAgain' : {
      name: `careService${form.careServiceType ?? ''}`, list: listUserCareServices,
      identifyBy: ['caredPersonName', 'careTime', 'childPhoto', 'contactName', 'phone', 'remark'],
      change: updateUserCareService,
    },
    ...!id && showResult ? { leave: showResult } : { successToast: id ? '修改成功' : '添加成功' },
  })
  return { form, submit, draft }
}
