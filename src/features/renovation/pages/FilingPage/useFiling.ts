import { getCurrentScope, reactive } from 'vue'
import { findRow } from '@/api/findRow'
import { runOnce } from '@/composables/runOnce'
import { useDraft } from '@/composables/useDraft'
import { useLeave } from '@/composables/useLeave'
import {
  getRenovationFiling, listRenovations, saveRenovationDraft, submitRenovationFiling, type RenovationDraft, type RenovationFiling,
} from '@/features/renovation/api/renovation'
import { isCorrectable } from '@/features/renovation/states'
import { toast } from '@/platform/dialogs'
import { useFailureReport } from '@/platform/pages'
import { sendOnce } from '@/services/sendOnce'
import { houseIn } from '@/services/session/houses'
import { entriesOf, toRecord } from './entries'

/** Where a filing goes from where it stands; elsewhere it stays. */
const next: Record<string, string> = { '': '0', 12: '0', 2: '0', 8: '6' }

/** What is entered about a renovation, kept as a draft or sent to the property. */
export function useFiling(filing: RenovationFiling | undefined, onSaved: (id: string) => void) {
  const home = filing ?? houseIn()
  const entries = reactive(entriesOf(filing))
  /** What the service holds; of a new filing nothing until it is saved for the first time. */
  let known: Partial<RenovationFiling> = { ...filing }

  /** The numbers of identity cards don't lie on the phone. */
  const keepDraft = () => useDraft(`renovation:${known.id ?? `house ${home?.houseId}`}`, entries, {
    isPrivate: name => name.endsWith('IdNumber'), stored: Boolean(known.id),
  })
  let draft = keepDraft()
  const page = getCurrentScope()!

  function record() {
    const { houseId, communityId, communityName, doorNumber } = home!
    const { contractor, ...entered } = toRecord(entries)
    return { ...known, ...entered, houseId, communityId, communityName, doorNumber, contractor: { ...known.contractor, ...contractor } }
  }

  /**
   * A new filing is made once: one that an earlier try has brought, whose answer was lost, takes up what was changed since.
   * False: it isn't sent now.
   */
  async function send(isDraft: boolean) {
    const make: (filing: RenovationDraft) => Promise<unknown> = isDraft ? saveRenovationDraft : submitRenovationFiling
    const change = (filing: RenovationDraft) => {
      const status = filing.status || ''
      return make({ ...filing, status: isDraft ? status : next[status] ?? status })
    }
    /** All of it goes back: what the property has written since stays, and what it has agreed to is no longer the resident's to change. */
    async function correct(id: string) {
      const latest = known = await getRenovationFiling(id)
      if (isCorrectable(latest)) return change(record())
      toast('备案状态有变化，请核对后再操作')
      return false
    }
    if (known.id) return correct(known.id)
    const { houseId, communityName, doorNumber } = home!
    let id: unknown
    const arrived = await sendOnce({ communityName, doorNumber, isDraft, filing: record() }, async sent => (id = await make(sent.filing)), {
      name: `renovation:${houseId}`, list: listRenovations, by: ['communityName', 'doorNumber'], draft,
      single: true, change: (_sent, { id }) => correct(id),
    })
    if (!arrived || !isDraft) return arrived
    const isHere = (other: RenovationFiling) => other.communityName === communityName && other.doorNumber === doorNumber
    // Who saves the same twice hears the number only once.
    const made = typeof arrived === 'object' ? arrived : id ? { id: String(id), status: '12' }
      : await findRow(listRenovations, isHere)
    known = { ...known, id: made?.id, status: made?.status }
  }

  const reportFailure = useFailureReport()
  async function save() {
    if (await send(true) === false) return reportFailure()
    known.status ||= '12'
    if (known.id) onSaved(known.id)
    draft.forget()
    if (page.active) draft = page.run(keepDraft)!
    toast({ text: '保存成功', icon: 'success' })
  }

  const leave = useLeave()
  async function submit() {
    if (await send(false) === false) return reportFailure()
    draft.forget()
    if (!await leave()) toast('提交成功')
  }

  const run = runOnce((send: () => Promise<unknown>) => home ? send() : toast('请先选择房屋'))
  return { home, entries, draft: filing && draft, run, save, submit }
}
