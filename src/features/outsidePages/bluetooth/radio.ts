/*
 * Holds what the Bluetooth functions share: conversions, error and timeout handling, the adapter's
 * state, the pages that listen, and the scan. `prepare` starts the adapter when needed, and `emit`
 * passes radio events to each registered page. A scan fills `devices`, which stays readable after
 * the scan has ended. When the last listener goes, `ready` is reset, so the next `prepare`
 * initializes again.
 */
import { bluetooth, type ScanResult } from '@/platform/bluetooth'
import { isH5, isIos } from '@/platform/system'
import { wait, rejectAfter } from '@/platform/timers'
import { asList } from '@/utils/shapes'
import { createBridgeError, toBridgeError } from '../protocol'
import type { BridgeContext, BridgeParams } from '../registry'

/**
 * Null and undefined become '', which callers test as "missing".
 */
export const text = (value: unknown) => String(value ?? '')
/** Pages may use the short id, but devices report the long id. */
export const fullUuid = (uuid: unknown) =>
  text(uuid).toLowerCase().replace(/^(?:[\da-f]{4}){1,2}$/, short => `${short.padStart(8, '0')}-0000-1000-8000-00805f9b34fb`)

/**
 * A view can cover just a part of its buffer, so its offset and length must be passed on.
 */
export const readBytes = (value?: DataView) => value ? [...new Uint8Array(value.buffer, value.byteOffset, value.byteLength)] : []
export const toHex = (bytes: number[]) => bytes.map(byte => byte.toString(16).padStart(2, '0')).join('').toUpperCase()

/**
 * The general text '内部错误' tells a page nothing, so the name of the operation takes its place.
 */
export function radioError(operation: string, failure: unknown) {
  const { msg } = toBridgeError(failure)
  if (/权限|permission/i.test(msg)) return createBridgeError('NO_PERMISSION', msg)
  return createBridgeError('INTERNAL', msg === '内部错误' ? `${operation} 操作失败（-1）` : msg)
}

export async function withTimeout<Result>(operation: string, running: Promise<Result>, lateText: string, ms = 15000) {
  // Failures are turned into values here, so a rejection in the next step can only be the time
  // limit. The radio call itself isn't cancelled when time runs out.
  const answer = running.then(result => ({ result }), (failure: unknown) => ({ failure }))
  const outcome = await rejectAfter(ms, answer).catch(() => {
    throw createBridgeError('TIMEOUT', lateText)
  })
  if ('failure' in outcome) throw radioError(operation, outcome.failure)
  return outcome.result
}

const listeners = new Set<BridgeContext['emitEvent']>()

export function emit(event: string, data: object) {
  for (const listener of listeners) listener(event, data)
}

export function addListener({ emitEvent, addCleanup }: BridgeContext, endBluetooth: () => Promise<unknown>) {
  // Registering twice would also add a second cleanup.
  if (listeners.has(emitEvent)) return
  // A site doesn't get the devices that an earlier site has found.
  if (!listeners.size) devices.clear()
  listeners.add(emitEvent)
  addCleanup(() => {
    listeners.delete(emitEvent)
    // The radio stays up as long as another page listens.
    if (listeners.size) return
    ready = false
    void endBluetooth()
  }, 'site')
}

let ready = false
/**
 * Stays true when `ready` is reset, so a later initialization doesn't register a second reporter.
 * If registering fails, it goes back to false and the next initialization tries again.
 */
let reportsSwitch = false
/**
 * Calls that arrive during initialization share this promise. It is cleared at the end, also after
 * a failure, so that a later call can retry.
 */
let preparing: Promise<void> | undefined

async function initializeRadio() {
  const radio = await bluetooth()
  await radio.initialize({ androidNeverForLocation: true }).catch((failure) => {
    const error = radioError('init', failure)
    throw error.code === 'NO_PERMISSION' ? createBridgeError('NO_PERMISSION', '用户未授予蓝牙权限') : error
  })
  ready = true
  if (reportsSwitch) return
  reportsSwitch = true
  await radio.startEnabledNotifications(available => emit('ble.adapterStateChange', { available, pluginCode: 0, message: '' }))
    .catch(() => (reportsSwitch = false))
}

export const isReady = () => ready
export const isEnabled = async () => (await bluetooth()).isEnabled().catch(() => false)

export async function prepare() {
  // Read before initialization, so the call that starts the adapter gets an empty message.
  const message = ready ? '蓝牙已初始化' : ''
  if (!ready) await (preparing ??= initializeRadio().finally(() => (preparing = undefined)))
  return { success: true, available: await isEnabled(), pluginCode: 0, message }
}

const hex = (value?: DataView) => toHex(readBytes(value))
const hexOf = (values?: Record<string, DataView>) =>
  values ? Object.fromEntries(Object.entries(values).map(([name, value]) => [name, hex(value)])) : ''

const describe = ({ device, localName = '', rssi = 0, rawAdvertisement, serviceData, uuids, manufacturerData }: ScanResult) => ({
  deviceId: device.deviceId,
  name: device.name || localName,
  localName,
  alias: '',
  rssi,
  connectable: true,
  advertisement: {
    bytes: hex(rawAdvertisement),
    serviceData: hexOf(serviceData),
    serviceUuids: uuids ?? '',
    manufacturerSpecificData: hexOf(manufacturerData),
  },
})

/**
 * Keyed by device id: a device seen at -70 and then at -50 is listed once, with -50.
 */
const devices = new Map<string, ReturnType<typeof describe>>()
/**
 * Set only while a scan runs.
 */
let endScan: (() => void) | undefined

export const isScanning = () => Boolean(endScan)
export const listFoundDevices = () => ({ success: true, devices: [...devices.values()] })

export async function scan(params: BridgeParams) {
  const names = asList(params.filterNames).map(text)
  const namePart = text(params.nameFilter || params.btNameFilter)
  const isWanted = (name: string) =>
    (name || params.showEmptyName === true) && name.includes(namePart) && (!names.length || names.includes(name))
  // A missing, zero or unreadable time means 10 seconds, and 300 is raised to 1000.
  const duration = Math.max(1000, Number(params.scanTime || params.duration) || 10000)
  // Only iPhones and browsers need a list of Bluetooth services. On other phones, the list would hide devices that don't announce their
  // services.
  const services = isIos || isH5 ? asList(params.serviceIds).map(fullUuid) : []
  devices.clear()
  let isRunning = true
  // The executor runs at once, so `isScanning` is already true before the first `await` below.
  const ended = new Promise<void>((resolve) => {
    endScan = () => {
      isRunning = false
      endScan = undefined
      resolve()
    }
  })
  const end = endScan!
  const radio = await bluetooth()
  const started = radio.requestLEScan({ services, allowDuplicates: true }, (result) => {
    // Results can still arrive after the scan has ended, and must not change the list.
    if (!isRunning || !result.device.deviceId) return
    const device = describe(result)
    if (!isWanted(device.name)) return
    devices.set(device.deviceId, device)
    emit('ble.deviceFound', { devices: [device] })
  })
  try {
    // The last `wait` ends the scan if the phone never reports that the scan has started.
    await Promise.race([ended, Promise.all([started, wait(duration)]), wait(duration + 1500)])
    return listFoundDevices()
  } catch (failure) {
    throw radioError('scan', failure)
  } finally {
    // If `stopScan` ended the scan, it also stops the radio itself.
    if (isRunning) {
      end()
      await radio.stopLEScan().catch(() => {})
    }
  }
}

export async function stopScan() {
  if (!endScan) return listFoundDevices()
  // Ending first releases the waiting `scan` call and drops results that arrive while the radio
  // stops.
  endScan()
  await (await bluetooth()).stopLEScan()
  return listFoundDevices()
}
