/*
 * Provides the community plug-in's Bluetooth client, unchanged unless `isH5`. In that case
 * `inBrowser` lays three methods of its own over the client, for what a web page can't do or does
 * differently.
 */
import type { BleClientInterface } from '@capacitor-community/bluetooth-le'
import { defineService } from './service'
import { isH5 } from './system'

export type { BleClientInterface, BleService, ScanResult } from '@capacitor-community/bluetooth-le'

interface WebBluetooth {
  getAvailability: () => Promise<boolean>
  requestLEScan?: unknown
}
const webBluetooth = () => (navigator as Navigator & { bluetooth?: WebBluetooth }).bluetooth

/** In most browsers a page can't search for devices, so the user chooses one from the browser's list. */
function inBrowser(client: BleClientInterface) {
  const browserMethods: Partial<BleClientInterface> = {
    async initialize() {
      // Without `navigator.bluetooth` the result is undefined, which counts as unavailable too.
      if (!await webBluetooth()?.getAvailability()) throw new Error('当前浏览器没有可用的蓝牙')
      await client.initialize()
    },
    async requestLEScan({ services = [] }, found) {
      if (webBluetooth()?.requestLEScan) return client.requestLEScan({ services }, found)
      // The user chooses one device, so `found` is called once. The browser later gives access
      // only to services named here.
      found({ device: await client.requestDevice({ optionalServices: services }) })
    },
    async openBluetoothSettings() {
      throw new Error('请在系统设置中打开蓝牙')
    },
  }
  // The client is the prototype, so all other methods still reach it, and the imported client
  // itself isn't changed.
  return Object.assign(Object.create(client) as BleClientInterface, browserMethods)
}

export const bluetooth = defineService<BleClientInterface>(async () => {
  const { BleClient } = await import('@capacitor-community/bluetooth-le')
  return isH5 ? inBrowser(BleClient) : BleClient
})
