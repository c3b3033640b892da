/*
 * Checks two pure decisions in table form: which origin an earlier order gets from its traits, and
 * what the app does about a list of such orders. Each row is written as short words, which the
 * tests turn into the objects that `originOf` and `decideOnOrders` take. No page, server or stored
 * payment is involved.
 */
import { expect, test } from 'vitest'
import { decideOnOrders, originOf, type EarlierOrder, type OrderTraits } from './earlierOrders'

/**
 * Keeps the row's words as `text`, so that the orders in a decision can be compared as strings.
 * "unchanged payable told" becomes origin "unchanged", state "payable" and `isTold` true; without
 * the third word, `isTold` is false.
 */
const read = (text: string): EarlierOrder & { text: string } => {
  const [origin, state, told] = text.split(' ')
  return { text, origin, state, isTold: told === 'told' } as EarlierOrder & { text: string }
}

// The replaced orders must stand in the order in which the decision lists them. If there are some
// but no order to pay, `undefined` has to hold the third place.
test.each<[earlier: string[], verdict: string, order?: string, ...replaced: string[]]>([
  [[], 'pay'],
  [['unchanged payable'], 'pay', 'unchanged payable'],
  [['tried payable', 'unchanged payable', 'other payable'], 'pay', 'unchanged payable', 'tried payable'],
  [['tried paid', 'unchanged payable'], 'tell', 'tried paid'],
  [['unchanged late'], 'pay', undefined, 'unchanged late'],
  [['unchanged paid'], 'tell', 'unchanged paid'],
  [['unchanged payable told'], 'tell', 'unchanged payable told'],
  [['unchanged ended'], 'pay'],
  [['changed payable', 'tried payable', 'tried late'], 'pay', undefined, 'changed payable', 'tried payable', 'tried late'],
  [['changed payable', 'tried paid'], 'tell', 'tried paid'],
  [['changed paid told', 'tried payable told'], 'pay'],
  [['changed paid told', 'tried paid'], 'tell', 'tried paid'],
  [['changed payable', 'other payable'], 'refer', 'other payable'],
  [['changed paid', 'other payable'], 'tell', 'changed paid'],
  [['other payable told', 'other paid', 'other late', 'changed late'], 'pay', undefined, 'changed late'],
])('after the earlier orders %j, the app decides "%s" on the order "%s", and ends "%s" "%s" "%s"', (earlier, verdict, order, ...replaced) => {
  const decision = decideOnOrders(earlier.map(read))
  // Only the verdict "pay" is read for replaced orders, so a row with "tell" or "refer" lists
  // none.
  const ends = decision.verdict === 'pay' ? decision.replaced : []
  expect([decision.verdict, decision.order?.text, ...ends.map(({ text }) => text)]).toEqual([verdict, order, ...replaced])
})

// A row without a second entry expects `undefined`: such an order has no origin.
test.each<[traits: string, origin?: string]>([
  ['payable Remembered FromHere Same', 'unchanged'],
  ['payable Remembered FromHere', 'changed'],
  ['payable FromHere Tried Same', 'unchanged'],
  ['payable FromHere Tried', 'changed'],
  // The user has gone to the list of orders and tried to pay there.
  ['payable Remembered Tried Same InTheWay', 'tried'],
  ['payable Latest Same InTheWay', 'unchanged'],
  ['payable Latest Same Tried InTheWay', 'tried'],
  ['payable Latest Same Told InTheWay', 'other'],
  ['late Latest Same InTheWay', 'other'],
  ['payable Tried'],
  ['payable Lost InTheWay', 'tried'],
  // A booking that costs nothing is paid at once.
  ['paid Lost InTheWay', 'other'],
  ['payable InTheWay', 'other'],
])('an earlier order with the traits "%s" has the origin "%s"', (text, origin) => {
  const [state, ...given] = text.split(' ')
  const names = ['Remembered', 'FromHere', 'Latest', 'Same', 'Tried', 'Told', 'Lost', 'InTheWay']
  // Every name gets an explicit true or false, so "late Latest Same InTheWay" sets three traits to
  // true and five to false. A word that isn't in `names` has no effect, so a new trait must be
  // added there too.
  const traits = Object.fromEntries(names.map(name => [`is${name}`, given.includes(name)]))
  expect(originOf({ state, ...traits } as unknown as OrderTraits)).toBe(origin)
})
