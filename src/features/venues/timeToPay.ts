/** The service says in seconds how long an unpaid order waits for its money; a list that stands for a while needs the moment. */
import { now } from '@/platform/now'

interface Unpaid { payTimeOutCountDown?: string | number | null }

/** In ms; nothing when the order doesn't tell. */
export const payableUntil = ({ payTimeOutCountDown }: Unpaid) =>
  payTimeOutCountDown ? now() + Number(payTimeOutCountDown) * 1000 : undefined

/** What the cashier counts down from: at least a second, which ends it there. */
export const secondsUntil = (moment?: number) => moment && Math.max(1, Math.floor((moment - now()) / 1000))
