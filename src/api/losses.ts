/** After lost calls, waits until the server can be reached, and then loads the page again. */
import { awaitServer, network, noteOutdatedPage } from '@/platform/network'
import { topPage } from '@/platform/pages'
import { quietly } from './failures'
import type { RequestOptions } from './request'
import { isFromServer, send } from './send'

/** These calls show whether the server can be reached. There are two, because one of their services may be down. */
const testCalls = ['/app/navigation/config', '/app/webview-bridge/config']
async function isTestCallAnswered() {
  const { reply } = send({ url: testCalls[0], headers: { isToken: false }, timeout: 5000 }, '')
  const isAnswered = await reply.then(isFromServer, () => false)
  if (!isAnswered) testCalls.reverse()
  return isAnswered
}
export const isServerReachable = async () => await isTestCallAnswered() || isTestCallAnswered()
/** Call this if the server hasn't answered. What has failed then loads again. */
export const reloadWhenReachable = () => void awaitServer(isTestCallAnswered, quietly)

/** With the growing pauses between them, so many reloads take some three minutes, which is enough for most outages. */
const mostReloads = 10
/** How many times in a row each of these calls got no answer on the same page. */
const losses = new Map<string, number>()
const keyOf = ({ url, data, params }: RequestOptions) => JSON.stringify([topPage()?.visit, url, data ?? params])
/**
 * The whole page loads again, because some pages go on without a lost answer. But some calls are lost each time, and the page would then
 * reload without end.
 */
export function noteLoss(options: RequestOptions) {
  const key = keyOf(options)
  const count = (losses.get(key) ?? 0) + 1
  losses.set(key, count)
  if (count <= mostReloads) noteOutdatedPage()
  reloadWhenReachable()
}
export const forgetLosses = (options: RequestOptions) => void (losses.size && losses.delete(keyOf(options)))
network.on('change', connected => void (connected || reloadWhenReachable()))
