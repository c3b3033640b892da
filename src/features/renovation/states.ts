import type { RenovationFiling } from './api/renovation'

type Standing = Pick<RenovationFiling, 'status'>

const colors: Record<string, string> = { 0: 'blue', 6: 'blue', 1: 'green', 4: 'green', 7: 'green', 3: 'orange', 5: 'orange' }
export const colorOf = ({ status }: Standing) => colors[status] ?? 'red'

/** While the property hasn't agreed, the resident may change or delete the filing. */
export const isOpen = ({ status }: Standing) => !status || ['0', '2', '3', '12'].includes(status)
/** A filing is also corrected after the inspector's objections. */
export const isCorrectable = (filing: Standing) => isOpen(filing) || filing.status === '8'
/** An inspection can be asked for during the work, and again after objections. */
export const canBeInspected = ({ status }: Standing) => ['1', '8'].includes(status)
/** Only a filing to which the property has agreed has a certificate. */
export const isCertified = (filing: Standing) => !isOpen(filing) && filing.status !== '4'
