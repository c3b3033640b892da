/*
 * Connects the phone's push messages with the app. `init` subscribes to the client's events and
 * then starts it: a tap opens a page, a notification refreshes what is shown, and the text of a
 * payment goes out as the event `onPaymentReceived`. A tap that launched the app is fetched by
 * `handleLaunchIntent` and shares `openMessage` with the other taps, so a message reported both
 * ways opens once. Failures of the badge or of a page are logged and don't stop the rest.
 */
import { appEvents } from '@/platform/appEvents'
import { homePath, openAddress, parseAddress, push, redirect, refreshTopPage, topPage } from '@/platform/pages'
import { pushClient } from '@/platform/push'
import { getStorage, setStorage } from '@/platform/storage'
import { isIos } from '@/platform/system'
import { rejectAfter } from '@/platform/timers'
import { openMessageLink } from '@/services/links/userMessage'
import { readJson } from '@/utils/readJson'
import { asRecord } from '@/utils/shapes'
import { decodeText } from '@/utils/urlQuery'
import { pushCommands } from './pushCommands'

type Fields = Record<string, unknown>

const badgeKey = 'jpush_badge_count'
const paymentTitle = '收费到账通知'
/**
 * Holds the listeners of callers as well as the one with which `init` waits. They stay after a
 * call, so a further registration reaches them again.
 */
const callbacks = new Set<(id: string) => void>()
const logFailure = (error: unknown) => console.warn('推送', error)

/** The value can be an object, a JSON text or a URL-encoded JSON text. */
const readFields = (value: unknown): Fields => typeof value === 'string' ? readFields(readJson(value)) : asRecord(value)

/**
 * Takes the first of `path`, `url` and `route` that isn't empty; a lone slash counts as no path.
 * Only text that doesn't begin with a slash is decoded: `%2Fpages%2Fa` becomes `/pages/a`, while
 * `/a?u=%2Fb` keeps its encoded parameter.
 */
function pathOf(extras: unknown) {
  const { path, url, route } = readFields(extras)
  const given = path || url || route
  const text = typeof given === 'string' ? given.trim() : ''
  if (text === '/') return ''
  return !text.startsWith('/') && /%2F/i.test(text) ? decodeText(text) : text
}

async function openPage(address: string) {
  if (/^https?:|sso-login/i.test(address)) return openMessageLink(address)
  // A page that is already on top is replaced, so that repeated messages don't pile it up.
  await openAddress(address, parseAddress(address).path === topPage()?.path ? redirect : push)
}

/** The phone may report a tap twice, but only the first report opens the page. */
let opened = ''

async function openMessage(id: string, path: string) {
  if (id && id === opened) return
  // Without a path this becomes empty, so a later report of the same message that does bring its
  // path can still open the page. Messages without an id are never held to be repeated.
  opened = path && id
  resetBadge().catch(logFailure)
  await openPage(path || homePath)
}

function onTapped(text: string) {
  const message = readFields(text)
  const path = pathOf(message) || pathOf(message.notificationExtras || message.extras)
  // A tap without a path opens nothing here, whereas a launch message without one leads to the
  // home page.
  if (path) openMessage(String(message.msgId || message.msg_id || ''), path).catch(logFailure)
}

function onNotified(text: string) {
  const { notificationTitle, notificationContent, msgId, msg_id } = readFields(text)
  if (!isIos) setBadge(Number(getStorage(badgeKey)) + 1).catch(logFailure)
  if (notificationTitle === paymentTitle) announcePayment(notificationContent, msgId || msg_id)
  if (topPage()?.shown) refreshTopPage()
  appEvents.emit('refreshHomeMessages')
}

function onMessage(text: string) {
  const message = readFields(text)
  // The content may be nested under either name or lie in the message itself.
  const content = readFields(message.message || message.msg_content || message)
  announcePayment(content.text || content.content, message.msgId || message.msg_id)
}

function onRegistered(id: string) {
  // Each call has its own `try`, so a listener that throws doesn't keep the id from the others.
  for (const callback of callbacks) {
    try {
      callback(id)
    } catch (error) {
      logFailure(error)
    }
  }
}

const announced = new Set<string>()

/** The phone may report a payment twice. */
function announcePayment(text: unknown, id: unknown) {
  // Without an id a repetition can't be recognised, so such a payment is announced each time.
  if (!text || (id && announced.has(String(id)))) return
  announced.add(String(id))
  appEvents.emit('onPaymentReceived', { text: String(text) })
}

async function setBadge(count: number) {
  // Stored before the client is awaited, so a notification arriving meanwhile counts on from the
  // new number.
  setStorage(badgeKey, String(count))
  await (await pushClient()).setBadge(count)
}

const resetBadge = () => setBadge(0)

/** The next user must not see these notifications. */
async function clearForNext() {
  await Promise.all([pushCommands.clearAllNotifications(), resetBadge()])
}

/** The promise settles when the phone is registered, or after ten seconds. */
async function init({ smartPushEnabled = true, dataInsightsEnabled = true } = {}) {
  const client = await pushClient()
  // The listeners and the promise below must exist before `start`, or a registration reported
  // during the start would be missed.
  client.on('registered', onRegistered)
  client.on('tapped', onTapped)
  client.on('notified', onNotified)
  client.on('message', onMessage)
  appEvents.on('userChanged', () => void clearForNext().catch(logFailure))
  const registered = new Promise<string>(resolve => callbacks.add(resolve))
  await client.start()
  await pushCommands.setSmartPushEnable(smartPushEnabled)
  await pushCommands.setDataInsightsEnable(dataInsightsEnabled)
  await rejectAfter(10000, registered).catch(() => {})
}

/**
 * With the defaults it asks up to eleven times with ten pauses of a second, then gives an empty
 * string instead of throwing.
 */
async function getRegistrationID(retries = 10, interval = 1000): Promise<string> {
  const id = await (await pushClient()).registrationId()
  if (id) return id
  if (retries > 0) {
    await new Promise(resolve => setTimeout(resolve, interval))
    return getRegistrationID(retries - 1, interval)
  }
  console.warn('获取 RegistrationID 超时，返回空值')
  return ''
}

async function handleLaunchIntent() {
  try {
    const client = await pushClient()
    const message = readFields(await client.takeLaunchMessage())
    // An empty message means that no notification launched the app; going on would open the home
    // page.
    if (!Object.keys(message).length) return
    const id = String(message.msg_id || message.msgId || '')
    if (id) client.reportOpened(id).catch(logFailure)
    await openMessage(id, pathOf(message.n_extras))
  } catch (error) {
    logFailure(error)
  }
}

export const pushService = {
  ...pushCommands,
  init,
  getRegistrationID,
  // Adds the listener without calling it, so an id reported earlier isn't passed on.
  onRegisterCallback: (callback: (id: string) => void) => void callbacks.add(callback),
  handleLaunchIntent,
  /** Waits a moment, because the data of a tapped notification arrives slightly later. */
  handleNewIntent: () => void setTimeout(handleLaunchIntent, 100),
  resetBadge,
  setBadgeNumber: setBadge,
  getBadgeNumber: () => isIos ? Number(getStorage(badgeKey)) || 0 : 0,
}
