import type { RenovationFiling } from './api/renovation'

type WithStatus = Pick<RenovationFiling, 'status'>

const colors: Record<string, string> = { 0: 'blue', 6: 'blue', 1: 'green', 4: 'green', 7: 'green', 3: 'orange', 5: 'orange' }
export const colorOf = ({ status }: WithStatus) => colors[status] ?? 'red'

/** The resident can change or delete the filing until the property office has agreed to it. */
export const isOpen = ({ status }: WithStatus) => !status || ['0', '2', '3', '12'].includes(status)
/** The resident can also correct the filing after the inspector's objections. */
export const isCorrectable = (filing: WithStatus) => isOpen(filing) || filing.status === '8'
/** The resident can ask for an inspection during the work, and again after the inspector's objections. */
export const canBeInspected = ({ status }: WithStatus) => ['1', '8'].includes(status)
/** The filing has a certificate, because the property office has agreed to it. */
export const isCertified = (filing: WithStatus) => !isOpen(filing) && filing.status !== '4'
