import { expect, test } from 'vitest'
import { decideOnOrders, type EarlierOrder } from './earlierOrders'

const read = (text: string): EarlierOrder & { text: string } => {
  const [origin, state, told] = text.split(' ')
  return { text, origin, state, isTold: told === 'told' } as EarlierOrder & { text: string }
}

test.each<[earlier: string[], verdict: string, ...orders: string[]]>([
  [[], 'make'],
  [['unchanged payable'], 'pay', 'unchanged payable'],
  [['tried payable', 'unchanged payable'], 'pay', 'unchanged payable'],
  [['unchanged late'], 'make', 'unchanged late'],
  [['unchanged paid'], 'tell', 'unchanged paid'],
  [['unchanged payable told'], 'tell', 'unchanged payable told'],
  [['unchanged ended'], 'make'],
  [['changed payable', 'tried payable', 'tried late'], 'make', 'changed payable', 'tried payable', 'tried late'],
  [['changed payable', 'tried paid'], 'tell', 'tried paid'],
  [['changed paid told', 'tried payable told'], 'make'],
  [['changed paid told', 'tried paid'], 'tell', 'tried paid'],
  [['changed payable', 'other payable'], 'refer', 'other payable'],
  [['changed paid', 'other payable'], 'tell', 'changed paid'],
  [['other payable told', 'other paid', 'other late', 'changed late'], 'make', 'changed late'],
])('after the earlier orders %j, the app decides "%s" on %s %s %s', (earlier, verdict, ...orders) => {
  const decision = decideOnOrders(earlier.map(read))
  const named = decision.verdict === 'make' ? decision.replaced : [decision.order]
  expect([decision.verdict, ...named.map(({ text }) => text)]).toEqual([verdict, ...orders])
})
