/*
 * Moves data between a page and the connected Bluetooth device: notifications, writes, reads and
 * signal strength. Ids missing from `params` come from the shared `connection`, the radio gets
 * them in long form, and the answer repeats them as the page sent them. `connection.subscription`
 * holds a single pair, so a page has to unsubscribe before it listens to another characteristic.
 */
import { bluetooth } from '@/platform/bluetooth'
import { wait } from '@/platform/timers'
import { createBridgeError } from '../protocol'
import type { BridgeParams } from '../registry'
import { connection, discoverServices, selectUuids } from './connection'
import { emit, fullUuid, prepare, radioError, readBytes, text, toHex, withTimeout } from './radio'

/**
 * The connection is checked after `prepare`, because the device can drop out while the adapter
 * starts.
 */
async function getConnectedRadio() {
  await prepare()
  if (!connection.connected) throw createBridgeError('INTERNAL', 'BLE 设备未连接')
  return bluetooth()
}

/**
 * 'fff0' and 'FFF0' both become '0000fff0-0000-1000-8000-00805f9b34fb', so pages may mix the
 * forms.
 */
const isSameUuid = (one: unknown, other: unknown) => fullUuid(one) === fullUuid(other)

const valueOf = (serviceId: string, characteristicId: string, value: DataView) => {
  const bytes = readBytes(value)
  return { deviceId: connection.deviceId, serviceId, characteristicId, bytes, valueHex: toHex(bytes) }
}

export async function subscribeDevice(params: BridgeParams) {
  const radio = await getConnectedRadio()
  if (!connection.uuidOptions.length) await discoverServices()
  // Ids named without a `uuidIndex` leave the current selection alone. Otherwise `selectUuids`
  // decides, also when the page passes nothing.
  const isNamed = (params.serviceId || params.notifyId || params.characteristicId) && !('uuidIndex' in params)
  const selected = isNamed ? connection.selected : selectUuids(params)
  const serviceId = text(params.serviceId || selected.serviceId)
  const characteristicId = text(params.notifyId || params.characteristicId || selected.notifyId)
  if (!serviceId || !characteristicId) throw createBridgeError('NOT_SUPPORTED', '未找到可通知的 service/characteristic')
  const { deviceId, subscription } = connection
  const answer = { success: true, deviceId, serviceId, characteristicId, selected }
  if (subscription) {
    // Asking again for the same pair starts nothing new. A different pair is refused, not swapped
    // in.
    const isSubscribed = isSameUuid(subscription.serviceId, serviceId) && isSameUuid(subscription.characteristicId, characteristicId)
    if (isSubscribed) return { ...answer, reused: true }
    throw createBridgeError('BUSY', '请先取消当前 BLE 通知订阅')
  }
  const [service, characteristic] = [fullUuid(serviceId), fullUuid(characteristicId)]
  const started = radio.startNotifications(deviceId, service, characteristic, value =>
    emit('ble.data', { structured: true, ...valueOf(serviceId, characteristicId, value) }))
  await withTimeout('subscribe', started, '订阅 BLE 通知超时').catch((error) => {
    // After a timeout the phone may still turn notifications on, so they are switched off in the
    // background. The page gets the TIMEOUT error either way.
    if (error.code === 'TIMEOUT') void radio.stopNotifications(deviceId, service, characteristic).catch(() => {})
    throw error
  })
  // Another device may have taken over during the wait, and this subscription must not be recorded
  // for it.
  if (connection.deviceId !== deviceId) throw createBridgeError('INTERNAL', 'BLE 设备未连接')
  connection.subscription = { serviceId: service, characteristicId: characteristic }
  return answer
}

export async function unsubscribeDevice(params: BridgeParams) {
  const { deviceId, subscription, selected } = connection
  const serviceId = text(params.serviceId || subscription?.serviceId || selected.serviceId)
  const characteristicId = text(params.notifyId || params.characteristicId || subscription?.characteristicId || selected.notifyId)
  if (!serviceId || !characteristicId) throw createBridgeError('INVALID_PARAMS', '缺少 serviceId/characteristicId')
  const radio = await bluetooth()
  const stopped = radio.stopNotifications(deviceId, fullUuid(serviceId), fullUuid(characteristicId)).then(() => true, (failure) => {
    throw radioError('unsubscribe', failure)
  })
  // If the phone hasn't answered after 1.5 seconds, the call still succeeds, with `confirmed:
  // false`. An earlier failure is thrown and leaves the subscription recorded.
  const confirmed = await Promise.race([stopped, wait(1500).then(() => false)])
  connection.subscription = undefined
  return { success: true, confirmed, deviceId, serviceId, characteristicId }
}

function readData({ data, hexStrData }: BridgeParams) {
  // '7' becomes 7, but a blank string stays a string and is refused below, since `Number('')`
  // would turn it into 0.
  const bytes = Array.isArray(data) ? data.map(part => typeof part === 'string' && part.trim() ? Number(part) : part) : []
  const isByte = (byte: unknown) => Number.isInteger(byte) && Number(byte) >= 0 && Number(byte) <= 255
  if (!bytes.every(isByte)) throw createBridgeError('INVALID_PARAMS', 'data 只能包含 0~255 的整数')
  const hex = typeof hexStrData === 'string' ? hexStrData.replace(/\s/g, '') : ''
  if (!/^(?:[\da-f]{2})*$/i.test(hex)) throw createBridgeError('INVALID_PARAMS', 'hexStrData 必须是偶数位十六进制字符串')
  if (!bytes.length && !hex) throw createBridgeError('INVALID_PARAMS', 'data 与 hexStrData 至少传一个')
  // `data` wins if both are given. '0a 1b' gives the bytes 10 and 27.
  return Uint8Array.from(bytes.length ? bytes : hex.match(/../g)!.map(pair => parseInt(pair, 16)))
}

/** In bytes. Every device accepts packets of this size. */
const packetSize = 20

export async function writeData(params: BridgeParams) {
  const radio = await getConnectedRadio()
  const { deviceId, selected, idsWithoutAnswer } = connection
  const serviceId = text(params.serviceId || selected.serviceId)
  const characteristicId = text(params.writeId || params.characteristicId || selected.writeId)
  if (!serviceId || !characteristicId) throw createBridgeError('INVALID_PARAMS', '缺少写入 serviceId/characteristicId')
  const bytes = readData(params)
  const isSplit = params.packet === true || params.fenbao === true
  // `readData` never returns an empty array, so `size` is at least 1 and the loop below ends.
  const size = isSplit ? packetSize : bytes.length
  const target = [deviceId, fullUuid(serviceId), fullUuid(characteristicId)] as const
  const isSilent = Number(params.writeType) === 1 || idsWithoutAnswer.includes(target[2])
  for (let start = 0; start < bytes.length; start += size) {
    // `slice` copies, so the buffer holds just this packet. A `subarray` would expose the whole
    // data through `buffer`.
    const packet = new DataView(bytes.slice(start, start + size).buffer)
    const written = isSilent ? radio.writeWithoutResponse(...target, packet) : radio.write(...target, packet)
    // Waiting for each packet keeps the order. If one fails, the rest isn't sent, but earlier
    // packets have already gone out.
    await withTimeout('write', written, '写入 BLE 数据超时')
  }
  return { success: true, pluginCode: 0, message: isSplit ? '分包写入完成' : '', serviceId, characteristicId }
}

export async function readCharacteristic(params: BridgeParams) {
  const radio = await getConnectedRadio()
  const serviceId = text(params.serviceId || connection.selected.serviceId)
  // Only the service falls back to the selection. The characteristic has to be named.
  const characteristicId = text(params.characteristicId || params.readId)
  if (!serviceId || !characteristicId) throw createBridgeError('INVALID_PARAMS', '缺少读取 serviceId/characteristicId')
  const value = await withTimeout('read', radio.read(connection.deviceId, fullUuid(serviceId), fullUuid(characteristicId)), '读取 BLE 数据超时')
  return { success: true, ...valueOf(serviceId, characteristicId, value) }
}

export async function readRssi() {
  const radio = await getConnectedRadio()
  const { deviceId } = connection
  return { success: true, deviceId, rssi: Number(await withTimeout('readRssi', radio.readRssi(deviceId), '读取 BLE 信号超时')) || 0 }
}
