/** Converts the seconds that are left to pay an order into a fixed time, because the order may be on the screen for a while. */
import { now } from '@/platform/now'

interface Unpaid { payTimeOutCountDown?: string | number | null }

/** Returns the time in ms at which the server cancels the unpaid order, or nothing if there is no limit. */
export const payableUntil = ({ payTimeOutCountDown }: Unpaid) =>
  payTimeOutCountDown ? now() + Number(payTimeOutCountDown) * 1000 : undefined

/** Returns the seconds for the countdown on the payment page. It is at least 1, because 0 would mean that there is no limit. */
export const secondsUntil = (moment?: number) => moment && Math.max(1, Math.floor((moment - now()) / 1000))
