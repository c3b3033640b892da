/*
 * Keeps the state of a renovation filing form and sends it as a draft or as a submission. `send`
 * chooses `sendNew` while `stored` has no id, and `sendSaved` afterwards, which first fetches the
 * record again through `loadLatest`. Both lay the entries over `stored` with `toFiling` and end in
 * `finish`. `stored` changes along the way: once a draft has its id there, the next save changes
 * that filing and doesn't create another.
 */
import { getCurrentScope, reactive } from 'vue'
import { refuseChange } from '@/api/failures'
import { findRow } from '@/api/findRow'
import type { PageRequest } from '@/api/request'
import { keepChangesOverReload } from '@/composables/keepOverReload'
import { useDraft } from '@/composables/useDraft'
import { useLeave } from '@/composables/useLeave'
import { useSend } from '@/composables/useSend'
import {
  getRenovationFiling, listRenovations, renovationStates, saveRenovationDraft, submitRenovationFiling, type RenovationDraft,
  type RenovationFiling,
} from '@/features/renovation/api/renovation'
import { isCorrectable } from '@/features/renovation/states'
import { toast } from '@/platform/dialogs'
import { houseIn } from '@/services/session/houses'
import { hasValues } from '@/utils/sameValue'
import { entriesOf, toRecord } from './entries'

const { submitted, rejected, awaitingInspection, failedInspection } = renovationStates
/** The new status of a submitted filing, by its old status. */
const nextStatus: Record<string, string> = {
  '': submitted, [renovationStates.draft]: submitted, [rejected]: submitted, [failedInspection]: awaitingInspection,
}

/** Adds `createTime`, by which the app distinguishes a new filing from earlier ones. */
const listByTime = async (page: PageRequest) =>
  (await listRenovations(page)).rows.map(filing => ({ ...filing, createTime: filing.registrationTime }))

const sendFiling = (isDraft: boolean, filing: RenovationDraft) => isDraft ? saveRenovationDraft(filing) : submitRenovationFiling(filing)

export function useFiling(filing: RenovationFiling | undefined, onSaved: (id: string) => void) {
  // Without a filing, `home` may be undefined. `send` checks this first, so the functions behind
  // it can use `home!`.
  const home = filing ?? houseIn()
  const entries = reactive(entriesOf(filing))
  // A copy, because `finish` writes an id and a status into it, which must not reach the caller's
  // `filing`.
  let stored: Partial<RenovationFiling> = { ...filing }

  const isIdNumber = (name: string) => name.endsWith('IdNumber')
  // The key is worked out at each call: `renovation:house 91` for a new filing of house 91,
  // `renovation:5` once id 5 is stored.
  const openDraft = () => useDraft(`renovation:${stored.id ?? `house ${home?.houseId}`}`, entries, {
    isExcluded: isIdNumber, editsRecord: Boolean(stored.id),
  })
  let draft = openDraft()
  keepChangesOverReload('renovationIds', entries, isIdNumber)
  // Vue knows the current scope during setup, but no longer after an `await`, so `finish` needs
  // this reference.
  const scope = getCurrentScope()!

  function toFiling() {
    const { houseId, communityId, communityName, doorNumber } = home!
    // `contractor` is merged separately, since a plain spread would replace the stored object and
    // drop fields that the form doesn't have.
    const { contractor, ...entered } = toRecord(entries)
    return { ...stored, ...entered, houseId, communityId, communityName, doorNumber, contractor: { ...stored.contractor, ...contractor } }
  }

  /** The property office may have agreed to the filing since the user opened it. */
  async function loadLatest(id: string) {
    const latest = await getRenovationFiling(id)
    if (!isCorrectable(latest)) refuseChange('备案状态有变化，请核对后再操作')
    stored = latest
  }
  // Saving a draft keeps the old status; submitting turns "8" into "6", for example. A status that
  // `nextStatus` doesn't list stays as it is.
  function statusAfter(isDraft: boolean) {
    const status = stored.status || ''
    return isDraft ? status : nextStatus[status] ?? status
  }
  const sendChanges = (isDraft: boolean) => sendFiling(isDraft, { ...toFiling(), status: statusAfter(isDraft) })
  async function isSaved({ isDraft }: { isDraft: boolean }) {
    const latest = await getRenovationFiling(stored.id!)
    return hasValues({ ...entriesOf(latest), status: latest.status }, { ...entries, status: statusAfter(isDraft) })
  }

  const leave = useLeave()
  async function finish({ isDraft }: { isDraft: boolean }) {
    draft.finish()
    if (!isDraft) {
      // `leave` returns false if the user has already left the page.
      if (!await leave()) toast('提交成功')
      return
    }
    // A draft has no number the user would know, so its status, community and door number identify
    // it.
    const isThisDraft = ({ status, communityName, doorNumber }: RenovationFiling) =>
      status === renovationStates.draft && communityName === home!.communityName && doorNumber === home!.doorNumber
    // If the server's answer was lost, the app looks for the id of the new draft in the list.
    stored.id ??= (await findRow(listRenovations, isThisDraft))?.id
    // A rejected filing keeps its status here, because saving its changes doesn't make it a draft.
    stored.status ||= renovationStates.draft
    if (stored.id) onSaved(stored.id)
    // From now on, the phone stores the typed values under the id of the saved filing.
    if (scope.active) draft = scope.run(openDraft)!
    toast({ text: '保存成功', icon: 'success' })
  }

  const sendNew = useSend({
    getEntries: (isDraft: boolean) => ({ communityName: home!.communityName, doorNumber: home!.doorNumber, isDraft, filing: toFiling() }),
    async send({ isDraft, filing }) {
      const answer = await sendFiling(isDraft, filing)
      if (isDraft && answer) stored.id = String(answer)
    },
    ifAnswerLost: {
      name: `renovation:${home?.houseId}`, list: listByTime, identifyBy: ['communityName', 'doorNumber'], isUnique: true,
      // `loadLatest` puts the filing that was found into `stored`, so `sendChanges` updates it
      // under its id.
      async change({ isDraft }, { id }) {
        await loadLatest(id)
        return sendChanges(isDraft)
      },
    },
    onSaved: finish,
  })
  const sendSaved = useSend({
    getEntries: (isDraft: boolean) => ({ isDraft }),
    // Runs before sending, so that `toFiling` builds on the newest record and not on the one from
    // when the form was opened.
    check: () => loadLatest(stored.id!),
    send: ({ isDraft }) => sendChanges(isDraft),
    ifAnswerLost: 'sendAgain',
    isSaved,
    onSaved: finish,
  })

  function send(isDraft: boolean) {
    if (!home) return toast('请先选择房屋')
    return stored.id ? sendSaved(isDraft) : sendNew(isDraft)
  }
  return {
    home, entries,
    draft: filing && draft,
    isBusy: () => sendNew.busy || sendSaved.busy, save: () => send(true), submit: () => send(false),
  }
}
