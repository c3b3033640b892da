/** A characteristic is a value of the device that a page can read, write or subscribe to. */
import { bluetooth, type BleService } from '@/platform/bluetooth'
import { getStorage, setStorage } from '@/platform/storage'
import { wait, rejectAfter } from '@/platform/timers'
import { asList, asRecord } from '@/utils/shapes'
import { createBridgeError, toBridgeError, type BridgeError } from '../protocol'
import type { BridgeParams } from '../registry'
import { emit, fullUuid, isEnabled, isReady, isScanning, prepare, scan, stopScan, text, withTimeout } from './radio'

/**
 * An empty id means that the device has no such characteristic or that nothing is selected.
 */
interface Selection {
  serviceId: string
  notifyId: string
  writeId: string
}
const nothingSelected: Selection = { serviceId: '', notifyId: '', writeId: '' }

/**
 * The state without a device. `reset` copies these values, including the same arrays, so code must
 * assign new arrays to `connection` and never push into the present ones, or the change would
 * survive a reset.
 */
const unconnected = {
  connected: false,
  deviceId: '',
  services: [] as ReturnType<typeof describeService>[],
  uuidOptions: [] as (Selection & { index: number })[],
  selected: nothingSelected,
  /** The ids of the characteristics that send no answer when a page writes to them. */
  idsWithoutAnswer: [] as string[],
  subscription: undefined as { serviceId: string, characteristicId: string } | undefined,
}
/**
 * The one shared state. It is changed in place, so modules that import it keep seeing the current
 * values.
 */
export const connection = { ...unconnected }
const reset = () => void Object.assign(connection, unconnected)

/** An attempt to connect. The app ignores all attempts except the latest. */
interface Attempt {
  deviceId: string
  /**
   * True until the services are found and a pair is selected, not just until the phone is
   * connected.
   */
  isConnecting: boolean
  cancel: (why?: BridgeError) => void
  /**
   * Never fulfils. It rejects when `cancel` is called, which ends each wait that races against it.
   */
  cancelled: Promise<never>
}
/**
 * Stays set after a successful connection and also serves as a token: code that has waited
 * compares it with its own attempt to learn whether it may still change the state.
 */
let attempt: Attempt | undefined
let disconnecting = false

const isConnecting = () => Boolean(attempt?.isConnecting)
const reportConnection = (deviceId: string, connected: boolean, message = '', pluginCode = 0) =>
  emit('ble.connectionStateChange', { deviceId, connected, pluginCode, message })

/**
 * Each value is a separate bit, so a sum tells which properties are present: write and notify give
 * 8 + 16 = 24.
 */
const flags = { read: 2, write: 8, notify: 16, indicate: 32 }

function describeService({ uuid, characteristics }: BleService) {
  return {
    uuid,
    characteristics: characteristics.map(({ uuid: id, properties: { read, write, writeWithoutResponse, notify, indicate } }) => {
      // A page needs to know only that it can write. Which characteristics send no answer is kept
      // in `idsWithoutAnswer`.
      const properties = { read, write: write || writeWithoutResponse, notify, indicate }
      const supported = (Object.keys(flags) as (keyof typeof flags)[]).filter(name => properties[name])
      const propertiesType = supported.reduce((sum, name) => sum + flags[name], 0)
      return { uuid: id, propertiesType, properties }
    }),
  }
}

/** Returns pairs of characteristics, one for writing and one for notifications. A missing one has an empty id. */
function combineCharacteristics({ uuid: serviceId, characteristics }: ReturnType<typeof describeService>): Selection[] {
  const writes = characteristics.filter(({ properties }) => properties.write)
  const notifies = characteristics.filter(({ properties }) => properties.notify || properties.indicate)
  if (!writes.length && !notifies.length) return []
  const none = [{ uuid: '' }]
  // Each id for writing is paired with each one for notifications within the same service: 2 and 3
  // give 6 pairs. If one side is missing, `none` keeps the other side in the list.
  return (writes.length ? writes : none).flatMap(({ uuid: writeId }) =>
    (notifies.length ? notifies : none).map(({ uuid: notifyId }) => ({ serviceId, notifyId, writeId })))
}

/**
 * Works on `connection.deviceId`, so the connection must be entered in the shared state before.
 */
export async function discoverServices() {
  const radio = await bluetooth()
  const services = await withTimeout('scanServices', radio.getServices(connection.deviceId), '扫描 BLE 服务超时')
  connection.services = services.map(describeService)
  // A characteristic that supports both ways of writing isn't listed, since it can answer. The ids
  // are stored in their full form, so a lookup needs the full form too.
  connection.idsWithoutAnswer = services.flatMap(({ characteristics }) => characteristics)
    .flatMap(({ uuid, properties }) => properties.writeWithoutResponse && !properties.write ? fullUuid(uuid) : [])
  // The index runs on across all services and equals the position in the array, which
  // `selectUuids` relies on.
  connection.uuidOptions = connection.services.flatMap(combineCharacteristics).map((option, index) => ({ index, ...option }))
}

/** If the page asks for no particular ids, the first pair is selected. */
export function selectUuids(params: BridgeParams) {
  const options = connection.uuidOptions
  const asked = { serviceId: params.serviceId, notifyId: params.notifyId || params.characteristicId, writeId: params.writeId }
  const given = Object.entries(asked).filter(([, uuid]) => uuid) as [keyof Selection, unknown][]
  // A blank `uuidIndex` becomes -1 and finds nothing, because `Number('')` would be 0 and pick the
  // first pair. Without an index, each given id must match in its full form; if none is given, the
  // first pair passes.
  const chosen = 'uuidIndex' in params
    ? options[text(params.uuidIndex).trim() ? Number(params.uuidIndex) : -1]
    : options.find(option => given.every(([name, uuid]) => fullUuid(option[name]) === fullUuid(uuid)))
  if (!chosen && 'uuidIndex' in params) throw createBridgeError('INVALID_PARAMS', 'uuidIndex 超出可用 UUID 组合范围')
  if (!chosen && given.length) throw createBridgeError('INVALID_PARAMS', '未找到指定的 UUID 组合')
  // Reached without a pair only if the page asked for nothing and the device offers none. The
  // index of the pair isn't copied into the selection.
  const { serviceId, notifyId, writeId } = chosen ?? nothingSelected
  return (connection.selected = { serviceId, notifyId, writeId })
}

const lastKey = 'cv_bridge_ble_last_device'

function storeLastDevice(params: BridgeParams) {
  const { deviceId, uuidOptions, selected } = connection
  const asked = asList(params.serviceIds)
  const serviceIds = asked.length ? asked : [...new Set(uuidOptions.map(({ serviceId }) => serviceId))]
  // A missing, negative or unreadable index is stored as 0.
  const uuidIndex = Number(params.uuidIndex) >= 0 ? Number(params.uuidIndex) : 0
  setStorage(lastKey, { deviceId, name: text(params.name), serviceIds, uuidIndex, selected })
}

async function reconnect(
  thisAttempt: Attempt, connectInTime: () => Promise<void>, pause: number,
  previous: Pick<typeof connection, 'selected' | 'idsWithoutAnswer'>,
) {
  // Tries again without a limit, with a pause before each try, until it succeeds or another
  // attempt or a disconnection replaces this one.
  while (attempt === thisAttempt) {
    await wait(pause)
    if (attempt !== thisAttempt) return
    // Turns a failure into false, so that it leads to the next try and doesn't end the loop.
    const isBack = await connectInTime().then(() => true, () => false)
    // Looks at the attempt again, because it may have been replaced during the connection. The
    // loop condition then ends the work.
    if (!isBack || attempt !== thisAttempt) continue
    // The services aren't read again here, so the selection from before the drop is put back.
    Object.assign(connection, { connected: true, deviceId: thisAttempt.deviceId, ...previous })
    return reportConnection(thisAttempt.deviceId, true)
  }
}

/** Returns false if the phone doesn't confirm the end of the connection within 2 seconds. */
async function closeConnection(deviceId: string) {
  const radio = await bluetooth()
  // Read before `reset`, which clears it.
  const { subscription } = connection
  if (subscription) {
    // Notifications end while the device is still connected. A failure or a wait of more than 1.5
    // seconds doesn't hold up the disconnection.
    await rejectAfter(1500, radio.stopNotifications(deviceId, subscription.serviceId, subscription.characteristicId)).catch(() => {})
  }
  // Clears the state before the phone answers, so the app counts as unconnected even if the phone
  // takes long.
  reset()
  if (!deviceId) return true
  return Promise.race([radio.disconnect(deviceId).then(() => true), wait(2000).then(() => false)])
}

async function endPreviousConnection(deviceId: string) {
  // Read first, because closing resets it. A device that was never connected gets no report of its
  // end.
  const wasConnected = connection.connected
  await closeConnection(deviceId).catch(() => {})
  if (wasConnected) reportConnection(deviceId, false, '已断开')
}

/**
 * While the first connection is being made, `connection.deviceId` is still empty and the id comes
 * from the attempt.
 */
const currentDeviceId = () => connection.deviceId || attempt?.deviceId || ''

async function runAttempt(thisAttempt: Attempt, params: BridgeParams, previousId: string) {
  const radio = await bluetooth()
  const { deviceId } = thisAttempt
  const timeout = Number(params.timeout) > 0 ? Number(params.timeout) : 15000
  const pause = Number(params.reconnectInterval) > 0 ? Number(params.reconnectInterval) : 3000
  // Ends only the waiting. The work itself goes on, so the catch block below also disconnects the
  // device.
  const unlessCancelled = <Result>(running: Promise<Result>) => Promise.race([running, thisAttempt.cancelled])
  async function findAndConnect() {
    // After a restart of the app, an iPhone doesn't know earlier devices until `getDevices` is called.
    await radio.getDevices([deviceId]).catch(() => {})
    await radio.connect(deviceId, onDropped, { timeout })
  }
  // One second longer than the limit for the radio, 16000 ms for the default of 15000, so the
  // radio's own timeout can come first.
  const connectInTime = () => withTimeout('connect', findAndConnect(), '连接 BLE 设备超时', timeout + 1000)

  function onDropped() {
    // A late call for an attempt that has been replaced mustn't touch the state of the new one.
    if (attempt !== thisAttempt) return
    // While connecting, a drop only rejects the attempt. The catch block then resets the state and
    // reports the failure once.
    if (thisAttempt.isConnecting) return thisAttempt.cancel(createBridgeError('INTERNAL', 'BLE 连接已断开'))
    if (!connection.connected) return // an attempt to reconnect has failed
    // Copied before `reset`, because `reconnect` needs them.
    const { selected, idsWithoutAnswer } = connection
    reset()
    reportConnection(deviceId, false, 'BLE 连接已断开', -1)
    // Without `autoConnect` the attempt ends here. With it, the attempt stays in place, since the
    // loop in `reconnect` runs only as long as it does.
    if (params.autoConnect === true) void reconnect(thisAttempt, connectInTime, pause, { selected, idsWithoutAnswer })
    else attempt = undefined
  }

  try {
    // Another device is disconnected first, and the page hears of it before the new connection.
    // The same device is simply connected again.
    if (previousId && previousId !== deviceId) await unlessCancelled(endPreviousConnection(previousId))
    await unlessCancelled(connectInTime())
    // Must come before `discoverServices`, which reads the id from here.
    Object.assign(connection, { connected: true, deviceId })
    reportConnection(deviceId, true)
    await unlessCancelled(discoverServices())
    selectUuids(params)
    storeLastDevice(params)
    // Only now do other calls stop getting BUSY. From here on, a drop is handled as a lost
    // connection and not as a failed attempt.
    thisAttempt.isConnecting = false
    const { services, uuidOptions, selected } = connection
    return { success: true, deviceId, connected: true, services, uuidOptions, selected }
  } catch (failure) {
    // If the attempt was replaced or released, the state belongs to others, and so does the
    // report.
    if (attempt === thisAttempt) {
      attempt = undefined
      reset()
      reportConnection(deviceId, false, toBridgeError(failure).msg, -1)
    }
    // The phone may have connected although a later step failed, for example if the page asked for
    // an unknown pair.
    void radio.disconnect(deviceId).catch(() => {})
    throw failure
  }
}

function connect(params: BridgeParams) {
  const deviceId = text(params.deviceId)
  if (!deviceId) throw createBridgeError('INVALID_PARAMS', '缺少 deviceId')
  // The function inside `new Promise` runs at once, so the real `cancel` is in place before the
  // attempt is stored.
  let cancel: Attempt['cancel'] = () => {}
  const cancelled = new Promise<never>((_, reject) => {
    cancel = (why = createBridgeError('CANCELLED', 'BLE 连接已取消')) => reject(why)
  })
  // Without this line, the browser would report an error if no code waits for the promise when it rejects.
  cancelled.catch(() => {})
  // Read before the next line replaces the attempt, from which the id may come.
  const previousId = currentDeviceId()
  // No wait lies between the last busy check of the callers and this line, so two calls can't both
  // start an attempt.
  attempt = { deviceId, isConnecting: true, cancel, cancelled }
  return runAttempt(attempt, params, previousId)
}

function refuseWhileBusy() {
  if (isConnecting() || disconnecting) throw createBridgeError('BUSY', 'BLE 正在连接或断开')
}

export async function scanDevices(params: BridgeParams) {
  await prepare()
  if (isScanning() || isConnecting() || disconnecting) throw createBridgeError('BUSY', 'BLE 正在执行其他操作')
  return scan(params)
}

export async function connectDevice(params: BridgeParams) {
  await prepare()
  refuseWhileBusy()
  await stopScan()
  // Checked again, because another call may have started to connect while the scan was stopping.
  refuseWhileBusy()
  return connect(params)
}

export async function restoreLastDevice(params: BridgeParams) {
  await prepare()
  refuseWhileBusy()
  const last = asRecord<BridgeParams>(getStorage(lastKey))
  const deviceId = params.deviceId || last.deviceId
  if (!deviceId) throw createBridgeError('NOT_SUPPORTED', '没有可恢复的历史 BLE 设备')
  // What the page asks for wins over what was stored. Here the app reconnects after a drop unless
  // the page forbids it, while `connectDevice` does so only on request.
  return connect({ ...last, ...params, deviceId, autoConnect: params.autoConnect !== false })
}

function releaseDevice(deviceId: string) {
  const latest = attempt
  // Cleared before `cancel`, so that the catch block of the cancelled attempt finds it replaced
  // and neither resets the state nor reports a failure. It also ends a running `reconnect`.
  attempt = undefined
  latest?.cancel()
  return closeConnection(deviceId)
}

export async function disconnectDevice(params: BridgeParams) {
  // Read before `releaseDevice` clears the sources of the id.
  const currentId = currentDeviceId()
  const deviceId = text(params.deviceId) || currentId
  // Makes other calls fail with BUSY until the phone has answered or the 2 seconds are over.
  // `finally` lifts this after a failure too.
  disconnecting = true
  try {
    await stopScan()
    const confirmed = await releaseDevice(currentId)
    reportConnection(deviceId, false, confirmed ? '已断开' : '已请求断开')
    return { success: true, confirmed, deviceId, connected: false }
  } finally {
    disconnecting = false
  }
}

/**
 * Both steps run even if one fails, and the promise doesn't reject, so a caller can wait for it
 * without handling errors.
 */
export const endBluetooth = () => Promise.allSettled([stopScan(), releaseDevice(currentDeviceId())])

export async function getConnectionState() {
  const { connected, deviceId, services, uuidOptions, selected } = connection
  return {
    initialized: isReady(), available: await isEnabled(), scanning: isScanning(), connecting: isConnecting(),
    connected, deviceId, services, uuidOptions, selected,
  }
}
