/** The service says how many seconds an unpaid order still waits. A list that shows for a while needs the moment at which that ends. */
import { now } from '@/platform/now'

interface Unpaid { payTimeOutCountDown?: string | number | null }

/** The moment in ms at which the order is given up, or nothing if the service doesn't say. */
export const payableUntil = ({ payTimeOutCountDown }: Unpaid) =>
  payTimeOutCountDown ? now() + Number(payTimeOutCountDown) * 1000 : undefined

/** The seconds from which the cashier counts down. It needs at least one, to end there. */
export const secondsUntil = (moment?: number) => moment && Math.max(1, Math.floor((moment - now()) / 1000))
