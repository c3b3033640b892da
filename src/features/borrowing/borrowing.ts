/*
 * Decides from a borrowing's type and status which page opens for it, which sections that page
 * shows or lets the user edit, and which buttons it has. The page tables give openBorrowing a name
 * from `views`, and the function under that name turns the borrowing into a View. Its actions
 * carry the request to send and the status that follows. The views that offer buttons test the
 * status themselves, so a page reached with a borrowing that has since moved on offers none that
 * no longer fit.
 */
import {
  cancelBorrowing, changeBorrowing, declineBorrowing, handOutItem, restockItem, type BorrowRecord, type HandOver, type ItemReturn,
} from './api/rentalBorrow'
import { push } from '@/platform/pages'
import { appConstants } from '@/utils/appConstants'

const { WAITING_RECEIVE, RENTING, PROPERTY_CANCELLED, CANCELLED, COMPLETED } = appConstants.rentalStatus
const { SELECT, SCAN } = appConstants.rentalBorrowType
export const folder = '/pagespropertyServices/RentalBorrow'

export const earliestTime = '2025-01-01 08:00'

const colors: Record<string, string> = { [PROPERTY_CANCELLED]: 'red', [CANCELLED]: 'red', [COMPLETED]: 'green' }
/**
 * The statuses without an entry, such as waiting and renting, fall back to blue.
 */
export const colorOf = ({ status }: BorrowRecord) => colors[status] ?? 'blue'
const finalStates: string[] = [PROPERTY_CANCELLED, CANCELLED, COMPLETED]
export const isBorrowingOver = ({ status }: BorrowRecord) => finalStates.includes(status)
export const isCalledOff = ({ status }: BorrowRecord) => status === PROPERTY_CANCELLED || status === CANCELLED

/** The page for each type and status of a borrowing. */
type Pages = Record<string, Record<string, Exclude<keyof typeof views, `Rental${string}`>> | undefined>

/**
 * Called-off borrowings have no entry in either table, and scanned ones have none for waiting, so
 * openBorrowing stays on the current page for them.
 */
export const residentPages: Pages = {
  [SELECT]: { [WAITING_RECEIVE]: 'ResidentCancelEdit', [RENTING]: 'ResidentOutbound', [COMPLETED]: 'BorrowComplete' },
  [SCAN]: { [RENTING]: 'ScanInbound', [COMPLETED]: 'BorrowScanDetail' },
}
export const staffPages: Pages = {
  [SELECT]: { [WAITING_RECEIVE]: 'BorrowOutbound', [RENTING]: 'BorrowInbound', [COMPLETED]: 'BorrowComplete' },
  [SCAN]: { [RENTING]: 'BorrowScanDetail', [COMPLETED]: 'BorrowScanDetail' },
}

/**
 * Only the id is passed on, so the opened page has to get the borrowing's current state by itself.
 */
export function openBorrowing(pages: Pages, { id, type, status }: BorrowRecord) {
  const page = pages[type]?.[status]
  if (page) void push(`${folder}/detail/${page}`, { id })
}

export interface Action {
  text: string
  send: (borrowing: BorrowRecord) => Promise<unknown>
  /** The status of the borrowing after this action. */
  becomes: string
  successToast: string
  /**
   * Returns the text to confirm before sending, or false when this borrowing needs no
   * confirmation.
   */
  question?: (borrowing: BorrowRecord) => string | false
  incomplete?: string
  next?: string
}

/**
 * 'read' shows a section's values and 'edit' makes it a form; a section left undefined is absent
 * from the view.
 */
type Section = 'read' | 'edit'
export interface View {
  borrow?: Section
  outbound?: Section
  inbound?: Section
  /** The form needn't be filled in for this button. */
  refuse?: Action
  submit?: Action
}

/**
 * Falls back to the requested count when no handed-out count is recorded, as with a scanned item:
 * outboundStock undefined and borrowerStock 2 give 2. A numeric 0 falls back too.
 */
export const handedOutCount = ({ outboundStock, borrowerStock }: BorrowRecord) => Number(outboundStock || borrowerStock)
/**
 * With 2 handed out and 1 returned, this gives the question; with 2 returned it gives false.
 * Number() makes "2" and 2 count as equal.
 */
const questionAboutMissing = (borrowing: BorrowRecord) =>
  Number(borrowing.inboundStock) !== handedOutCount(borrowing) && '出库数量和归还数量不一致，是否继续？'

const incomplete = '请填写完整信息'
const cancel: Action = { text: '取消', send: cancelBorrowing, becomes: CANCELLED, successToast: '取消租借成功' }
const change: Action = {
  text: '修改', send: changeBorrowing, becomes: WAITING_RECEIVE, successToast: '提交成功', incomplete, next: `${folder}/RentalBorrowRecord`,
}
/**
 * Sends the same request as `restock`, but is the resident's button and has its own texts.
 */
const giveBack: Action = {
  text: '归还', send: restockItem, becomes: COMPLETED, successToast: '归还成功', question: questionAboutMissing, incomplete,
}
const decline: Action = { text: '暂不租借', send: declineBorrowing, becomes: PROPERTY_CANCELLED, successToast: '暂不租借成功' }
const handOut: Action = { text: '确认出库', send: handOutItem, becomes: RENTING, successToast: '出库成功' }
const restock: Action = { text: '提交', send: restockItem, becomes: COMPLETED, successToast: '入库成功', question: questionAboutMissing }

const handingOut: View = { outbound: 'edit', refuse: decline, submit: handOut }
const returning: View = { inbound: 'edit', submit: giveBack }

export const views = {
  // The copy changes the label and adds a question for this page alone; RentalBorrowDetail uses
  // `cancel` as it is, without one.
  ResidentCancelEdit: ({ status }) =>
    status === WAITING_RECEIVE ? { refuse: { ...cancel, text: '取消租借', question: () => '确认取消租借吗？' } } : {},
  ResidentOutbound: () => ({ outbound: 'read' }),
  // The resident fills in the return here, because a scanned item is returned without staff. In
  // other statuses the same section is read-only.
  ScanInbound: ({ status }) => status === RENTING ? returning : { inbound: 'read' },
  BorrowScanDetail: ({ status }) => status === COMPLETED ? { inbound: 'read' } : {},
  BorrowComplete: () => ({ outbound: 'read', inbound: 'read' }),
  BorrowOutbound: ({ status }) => status === WAITING_RECEIVE ? handingOut : { outbound: 'read' },
  BorrowInbound: ({ status }) =>
    status === RENTING ? { outbound: 'read', inbound: 'edit', submit: restock } : { outbound: 'read', inbound: 'read' },

  /** The page for residents. */
  RentalBorrowDetail({ status, type }) {
    if (status === WAITING_RECEIVE) return { borrow: 'edit', refuse: cancel, submit: change }
    // A scanned item is returned by the resident; a chosen one is taken back by staff, so here the
    // resident only sees how it was handed out.
    if (status === RENTING) return type === SCAN ? returning : { outbound: 'read' }
    return status === COMPLETED ? { inbound: 'read' } : {}
  },
  /** The page for staff. */
  RentalOutboundDetail({ status, type }) {
    if (status === WAITING_RECEIVE) return handingOut
    // A scanned item has no hand-over by staff to show.
    const outbound = type === SCAN ? undefined : 'read'
    // For a scanned item this is undefined, and since it is spread after `restock` below, it also
    // removes that action's question. A differing count is then sent without confirmation.
    const question = outbound && questionAboutMissing
    if (status === RENTING) return { outbound, inbound: 'edit', submit: { ...restock, text: '确认', question } }
    // Called-off borrowings end here with an empty view, without sections or buttons.
    return status === COMPLETED ? { outbound, inbound: 'read' } : {}
  },
} satisfies Record<string, (borrowing: BorrowRecord) => View>

/** "now" becomes the present time when the form is sent. */
export const startingValues = (borrowing: BorrowRecord, { outbound, inbound }: View): HandOver & ItemReturn => ({
  ...(outbound === 'edit' && { outboundTime: 'now', outboundStock: Number(borrowing.borrowerStock) }),
  ...(inbound === 'edit' && { returnTime: 'now', inboundStock: handedOutCount(borrowing) }),
})
