import { now } from '@/platform/now'

interface Unpaid { payTimeOutCountDown?: string | number | null }

/** The time at which the server cancels the unpaid order, in ms. Undefined if there is no limit. */
export const payableUntil = ({ payTimeOutCountDown }: Unpaid) =>
  payTimeOutCountDown ? now() + Number(payTimeOutCountDown) * 1000 : undefined

/** The result is at least 1, because 0 means no limit. */
export const secondsUntil = (moment?: number) => moment && Math.max(1, Math.floor((moment - now()) / 1000))
