/*
 * Turns the server's loose data about washing machines into values that the pages can use: kind,
 * state, minutes and price. It also reads a machine's number from a scanned code, where
 * `scanMachine` passes the text through `readMachineCode` and `extractMachineNo`.
 */
import { toast } from '@/platform/dialogs'
import type { ScanOptions } from '@/platform/scanner'
import { scanQrCode } from '@/services/scan/scan'
import { readJson } from '@/utils/readJson'
import { parseQueryString } from '@/utils/urlQuery'
import { machineTypes, washTypes, type WashCarDevice } from './api/washCar'

export const washKinds = {
  outdoor: { name: '外观智能洗车机', desc: '机器自动全自动外观清洗' },
  indoor: { name: '室内自助洗车机', desc: '自助室内清洁，通电 20 分钟' },
}
export type WashKind = keyof typeof washKinds

/**
 * Accepts the server's '1' as well as the key 'indoor'. Everything else, even a missing type,
 * counts as outdoor.
 */
export const washKindOf = (type?: string): WashKind => [machineTypes.indoor, 'indoor'].includes(type ?? '') ? 'indoor' : 'outdoor'

export const washModes = [
  { value: washTypes.machineOnly, name: '智能机器外观清洗', desc: '智能机器外观清洗 快捷经济' },
  { value: washTypes.combined, name: '智能机器外观清洗+自助内饰清洗', desc: '先智能机洗外观 再到自助工位自助清洗内饰' },
]

/**
 * A machine without a status is neither free nor running.
 */
export const isMachineFree = ({ status = '' }: WashCarDevice) => ['ready', 'completed'].includes(status.toLowerCase())
export const isMachineRunning = ({ status = '' }: WashCarDevice) => status.toLowerCase() === 'running'

/**
 * Gives whole minutes, never below 0: '20.9' becomes 20, while -5 and 'abc' become 0.
 */
export const runTimeOf = (minutes: unknown) => Math.max(0, Math.floor(Number(minutes) || 0))

function amountOf(value: unknown) {
  // `Number('')` would be 0 and make a missing price look free. NaN fails the comparison below, so
  // empty, negative and unreadable amounts all become `undefined`.
  const amount = String(value ?? '').trim() === '' ? NaN : Number(value)
  return amount >= 0 ? amount : undefined
}

export function washPrice({ type, unitPrice, comboWashAmount }: WashCarDevice, mode = '') {
  const price = amountOf(unitPrice)
  // Without a combined price the unit price applies, but `??` keeps a combined price of 0.
  return washKindOf(type) === 'outdoor' && mode === washTypes.combined ? amountOf(comboWashAmount) ?? price : price
}

export function extractMachineNo(query: unknown) {
  const pairs = typeof query === 'string' ? [...parseQueryString(query)] : []
  return pairs.find(([key]) => key.trim().toLowerCase() === 'machineno')?.[1].trim() ?? ''
}

export function readMachineCode(text: string): { machineno: string, problem?: undefined } | { problem: string } {
  const code = readJson<{ type?: unknown, params?: unknown }>(text)
  // A code without a type is refused here too. Text that gives no object passes on, and
  // `Object(code)` lets it end as 二维码内容无效.
  if (typeof code === 'object' && String(code.type).toLowerCase() !== 'washcar') return { problem: '非洗车设备二维码' }
  const machineno = extractMachineNo(Object(code).params)
  return machineno ? { machineno } : { problem: '二维码内容无效' }
}

export async function scanMachine(options?: ScanOptions) {
  let machineno = ''
  await scanQrCode({
    ...options,
    // Stands after `...options` so that it replaces a `success` given there. If it isn't called or
    // the code is refused, `scanMachine` returns "".
    success({ result }) {
      const code = readMachineCode(result)
      if (code.problem === undefined) machineno = code.machineno
      else toast(code.problem)
    },
  })
  return machineno
}
