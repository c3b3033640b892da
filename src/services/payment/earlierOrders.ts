/** Decides what a tap on "pay" in a form does about the orders that the user has begun earlier. */

/** "late" means that the order is unpaid, and its time to pay is over. */
export type OrderState = 'payable' | 'late' | 'paid' | 'ended'

export interface EarlierOrder {
  state: OrderState
  origin:
    /** This form has made the order, and the user still wants exactly this. If they have tried to pay it, they did so in this form. */
    | 'unchanged'
    /** This form has made the order, and the user now wants something else. */
    | 'changed'
    /** The user has begun the order elsewhere or earlier, and has tried to pay it on this phone. The new order would take its place. */
    | 'tried'
    /** The same, but nobody has tried to pay it on this phone. */
    | 'other'
  /** Whether the user had read before this tap that the order is paid. The order's record may not show the payment yet. */
  isTold: boolean
}

/** What the app knows of an earlier order. */
export interface OrderTraits {
  state: OrderState
  /** This form has made the order. */
  isRemembered: boolean
  /** The user has tried to pay the order only in this form, or this form has made it and nobody has tried to pay it. */
  isFromHere: boolean
  /** Of all orders that the app has made with these entries, this is the latest. */
  isLatest: boolean
  /** The user still wants exactly this. */
  isSame: boolean
  /** The user has tried to pay the order on this phone, and hasn't read yet whether it is paid. */
  isTried: boolean
  isTold: boolean
  /** The server's answer to the order got lost. */
  isLost: boolean
  /** The new order would take its place. */
  isInTheWay: boolean
}

/** Returns nothing if the order has nothing to do with the new one. */
export function originOf(order: OrderTraits): EarlierOrder['origin'] | undefined {
  const { state, isRemembered, isFromHere, isLatest, isSame, isTried, isTold, isLost, isInTheWay } = order
  if (isRemembered || isFromHere) return !isSame ? 'changed' : isFromHere ? 'unchanged' : 'tried'
  if (isLatest && state === 'payable' && !isTried && !isTold) return 'unchanged'
  if (!isInTheWay) return undefined
  return isTried || (isLost && state !== 'paid') ? 'tried' : 'other'
}

type Decision<Earlier> =
  /** The app tells the user that this order is paid, and makes no new one. */
  | { verdict: 'tell', order: Earlier }
  /** The user must first pay or cancel this order, because they may not know that the new one takes its place. */
  | { verdict: 'refer', order: Earlier }
  /** The `replaced` orders end. Then the user pays `order`, or a new one if it is missing. */
  | { verdict: 'pay', order?: Earlier, replaced: Earlier[] }

export function decideOnOrders<Earlier extends EarlierOrder>(earlier: Earlier[]): Decision<Earlier> {
  const stateOf = ({ state, origin, isTold }: Earlier) => isTold ? origin === 'unchanged' ? 'paid' : 'ended' : state
  const others = earlier.filter(({ origin }) => origin === 'other')
  const own = earlier.filter(({ origin }) => origin !== 'other')
  const paid = own.find(order => stateOf(order) === 'paid')
  if (paid) return { verdict: 'tell', order: paid }
  const order = own.find(order => order.origin === 'unchanged' && stateOf(order) === 'payable')
  const other = others.find(order => stateOf(order) === 'payable')
  if (other && !order) return { verdict: 'refer', order: other }
  return { verdict: 'pay', order, replaced: own.filter(earlier => earlier !== order && ['payable', 'late'].includes(stateOf(earlier))) }
}
