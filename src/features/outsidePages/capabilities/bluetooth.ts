/*
 * Offers the Bluetooth functions to trusted sites as `ble.` methods. Most of the work lies in the
 * imported connection, exchange and radio modules, and the functions here only reshape their
 * answers. A call first registers its page as a listener and then runs the operation, with the
 * connection state shared through `connection`.
 */
import { bluetooth } from '@/platform/bluetooth'
import { isHarmony } from '@/platform/system'
import {
  connectDevice, connection, disconnectDevice, endBluetooth, getConnectionState, restoreLastDevice, scanDevices,
} from '../bluetooth/connection'
import { readCharacteristic, readRssi, subscribeDevice, unsubscribeDevice, writeData } from '../bluetooth/exchange'
import { addListener, prepare, stopScan } from '../bluetooth/radio'
import type { BridgeCapability, BridgeParams } from '../registry'

async function init() {
  const prepared = await prepare()
  // `connection` is read after `prepare` has finished, so the answer shows the state at that
  // moment.
  return { ...prepared, connected: connection.connected, deviceId: connection.deviceId }
}

async function requestBluetoothPermission() {
  const { available, pluginCode } = await prepare()
  // On Harmony the answer leaves the permission open: `granted` is null and `determined` is false.
  // Elsewhere, getting past `prepare` counts as granted.
  return { success: true, granted: isHarmony ? null : true, determined: !isHarmony, available, pluginCode }
}

async function openBluetoothSettings() {
  await (await bluetooth()).openBluetoothSettings()
  return { success: true }
}

/**
 * The keys become the public method names, so renaming a function in the shorthand entries also
 * renames what sites call. `readData` is the one key that differs from its function.
 */
const operations: Record<string, (params: BridgeParams) => Promise<object>> = {
  init, requestBluetoothPermission, scanDevices, stopScan, connectDevice, disconnectDevice, subscribeDevice, unsubscribeDevice,
  writeData, readData: readCharacteristic, readRssi, openBluetoothSettings, getConnectionState, restoreLastDevice,
}

export const bluetoothCapabilities = Object.entries(operations).map(([name, run]): BridgeCapability => ({
  method: `ble.${name}`,
  level: 'trusted',
  evenCovered: true,
  single: name !== 'getConnectionState',
  handler(params, context) {
    // The page is registered before the operation starts, so the listener is already in place
    // while it runs.
    addListener(context, endBluetooth)
    return run(params)
  },
}))
