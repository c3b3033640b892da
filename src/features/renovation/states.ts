import type { RenovationFiling } from './api/renovation'

type WithStatus = Pick<RenovationFiling, 'status'>

const colors: Record<string, string> = { 0: 'blue', 6: 'blue', 1: 'green', 4: 'green', 7: 'green', 3: 'orange', 5: 'orange' }
export const colorOf = ({ status }: WithStatus) => colors[status] ?? 'red'

/** The resident can change or delete the filing until the deposit is paid or the property office has agreed. */
export const canBeChanged = ({ status }: WithStatus) => !status || ['0', '2', '3', '12'].includes(status)
/** The resident can also correct the filing after the inspector's objections. */
export const isCorrectable = (filing: WithStatus) => canBeChanged(filing) || filing.status === '8'
/** The resident can ask for an inspection during the work, and again after the inspector's objections. */
export const canBeInspected = ({ status }: WithStatus) => ['1', '8'].includes(status)
/** With status "4" the deposit is paid, but the property office hasn't agreed yet. */
export const isCertified = (filing: WithStatus) => !canBeChanged(filing) && filing.status !== '4'
