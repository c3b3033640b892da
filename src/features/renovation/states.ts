import type { RenovationFiling } from './api/renovation'

type Standing = Pick<RenovationFiling, 'status'>

const colors: Record<string, string> = { 0: 'blue', 6: 'blue', 1: 'green', 4: 'green', 7: 'green', 3: 'orange', 5: 'orange' }
export const colorOf = ({ status }: Standing) => colors[status] ?? 'red'

/** The property hasn't agreed yet, or has said nothing: the resident may change the filing or take it back. */
export const isOpen = ({ status }: Standing) => !status || ['0', '2', '3', '12'].includes(status)
/** The inspector may have objections too. */
export const isCorrectable = (filing: Standing) => isOpen(filing) || filing.status === '8'
/** The work goes on, or the inspector had objections. */
export const canBeInspected = ({ status }: Standing) => ['1', '8'].includes(status)
/** Only what the property has agreed to has something to certify. */
export const isCertified = (filing: Standing) => !isOpen(filing) && filing.status !== '4'
