interface Numbered { id?: string }

/**
 * Makes the booking that is to be paid. An unpaid one is taken up again for the same wishes, whatever became of its first
 * answer. When this page wants something else, the new one comes first: the service lets it have the hours and the coupon
 * of the user's unpaid ones, and only then the former one is given up.
 */
export function useUnpaidOrder<Wishes extends object, Order extends Numbered>({ listUnpaid, choices, numberOf, add, cancel }: {
  listUnpaid: () => Promise<Order[]>
  /** What makes two bookings the same. */
  choices: (keyof Wishes & keyof Order)[]
  numberOf: (order: Order) => string
  /** Answers the number of the new one. */
  add: (wishes: Wishes) => Promise<string>
  cancel: (order: Order) => Promise<unknown>
}) {
  let made = ''
  const isFor = (order: Order, wanted: Wishes) => choices.every(choice => String(order[choice] ?? '') === String(wanted[choice] ?? ''))
  const list = () => listUnpaid().catch((): Order[] => [])

  /** Nothing when the service has made none. */
  return async function orderFor(wanted: Wishes): Promise<{ orderId: string, order?: Order } | undefined> {
    let unpaid = await list()
    const same = unpaid.find(order => isFor(order, wanted))
    const orderId = same ? numberOf(same) : await add(wanted)
    if (!orderId) return
    const former = made
    made = orderId
    if (!same) unpaid = await list()
    const left = former !== made && unpaid.find(order => numberOf(order) === former)
    // If that fails, the service gives it up by itself before long.
    if (left) await cancel(left).catch(() => {})
    return { orderId, order: unpaid.find(order => numberOf(order) === made) }
  }
}
