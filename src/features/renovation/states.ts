import { renovationStates, type RenovationFiling } from './api/renovation'

type WithStatus = Pick<RenovationFiling, 'status'>

const {
  submitted, working, rejected, depositDue, depositPaid, reworking, awaitingInspection, completed, failedInspection, draft,
} = renovationStates

const colors: Record<string, string> = {
  [submitted]: 'blue', [awaitingInspection]: 'blue', [working]: 'green', [depositPaid]: 'green', [completed]: 'green',
  [depositDue]: 'orange', [reworking]: 'orange',
}
export const colorOf = ({ status }: WithStatus) => colors[status] ?? 'red'

/** The resident can change or delete the filing until the deposit is paid or the property office has agreed. */
export const canBeChanged = ({ status }: WithStatus) => !status || [submitted, rejected, depositDue, draft].includes(status)
/** With `submitted`, the resident has already reported that they have paid the deposit. */
export const owesDeposit = (filing: WithStatus) => canBeChanged(filing) && filing.status !== submitted
/** The resident can also correct the filing after the inspector's objections. */
export const isCorrectable = (filing: WithStatus) => canBeChanged(filing) || filing.status === failedInspection
/** The resident can ask for an inspection during the work, and again after the inspector's objections. */
export const canBeInspected = ({ status }: WithStatus) => [working, failedInspection].includes(status)
/** When the deposit is paid, the property office hasn't agreed yet. */
export const isCertified = (filing: WithStatus) => !canBeChanged(filing) && filing.status !== depositPaid
