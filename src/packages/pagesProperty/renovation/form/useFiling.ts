import { getCurrentScope, reactive } from 'vue'
import { listRenovations, saveRenovationDraft, submitRenovationFiling, type RenovationDraft, type RenovationFiling } from '@/api/renovation'
import { runOnce } from '@/composables/runOnce'
import { useDraft } from '@/composables/useDraft'
import { useLeave } from '@/composables/useLeave'
import { toast } from '@/platform/dialogs'
import { sendOnce } from '@/services/sendOnce'
import { houseIn } from '@/services/session/houses'
import { entriesOf, toRecord } from './entries'

/** Where a filing goes from where it stands; elsewhere it stays. */
const next: Record<string, string> = { '': '0', 12: '0', 2: '0', 8: '6' }

/** What is entered about a renovation, kept as a draft or sent to the property. */
export function useFiling(filing?: RenovationFiling) {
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

  /** Makes the filing, unless an earlier try had whose answer was lost: that one goes on then. Answers whether this one has. */
  async function isMade(send: (filing: RenovationDraft) => Promise<unknown>) {
    let isSent = false
    const arrived = await sendOnce(record(), async (filing) => {
      isSent = true
      const id = await send(filing)
      if (typeof id === 'string') known = { ...known, id, status: '12' }
    }, { name: `renovation:${home!.houseId}`, list: listRenovations, by: ['houseId'], single: true })
    if (typeof arrived === 'object') known = { ...known, id: arrived.id, status: arrived.status }
    return isSent
  }

  async function save() {
    if (known.id || !await isMade(saveRenovationDraft)) {
      const id = await saveRenovationDraft(record())
      known = { ...known, id, status: known.status || '12' }
    }
    draft.forget()
    if (page.active) draft = page.run(keepDraft)!
    toast({ text: '保存成功', icon: 'success' })
  }

  const leave = useLeave()
  async function submit() {
    if (known.id || !await isMade(submitRenovationFiling)) {
      const status = known.status || ''
      await submitRenovationFiling({ ...record(), status: next[status] ?? status })
    }
    draft.forget()
    await leave()
  }

  const run = runOnce((send: () => Promise<unknown>) => home ? send() : toast('请先选择房屋'))
  return { home, entries, draft: filing && draft, run, save, submit }
}
