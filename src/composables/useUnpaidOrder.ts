type Id = string | number
interface Numbered { id?: Id }

/**
 * Makes the booking that is to be paid. An unpaid one keeps its hours from everybody, also from this user: so it is taken up
 * again for the same wishes, whatever became of its first answer, and given up when this page wants something else.
 */
export function useUnpaidOrder<Wishes extends object, Order extends Numbered>({ listUnpaid, choices, numberOf, add, cancel }: {
  listUnpaid: () => Promise<Order[]>
  /** What makes two bookings the same. */
  choices: (keyof Wishes & keyof Order)[]
  numberOf: (order: Order) => string
  /** Answers the number of the new one. */
  add: (wishes: Wishes) => Promise<unknown>
  cancel: (order: Order) => Promise<unknown>
}) {
  let made = ''
  const isMade = (order: Order) => numberOf(order) === made
  const isFor = (order: Order, wanted: Wishes) => choices.every(choice => String(order[choice] ?? '') === String(wanted[choice] ?? ''))
  const list = () => listUnpaid().catch((): Order[] => [])

  /** Nothing when the service has made none. */
  return async function orderFor(wanted: Wishes): Promise<{ orderId: string, order?: Order } | undefined> {
    const unpaid = await list()
    const same = unpaid.find(order => isFor(order, wanted))
    if (same) return { orderId: numberOf(same), order: same }
    const former = unpaid.find(isMade)
    if (former) await cancel(former)
    made = String(await add(wanted) ?? '')
    return made ? { orderId: made, order: (await list()).find(isMade) } : undefined
  }
}
