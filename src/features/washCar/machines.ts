/** Car-wash machines: their codes, kinds and prices. */
import { toast } from '@/platform/dialogs'
import type { ScanOptions } from '@/platform/scanner'
import { scanQrCode } from '@/services/scan/scan'
import { readJson } from '@/utils/readJson'
import { parseQueryString } from '@/utils/urlQuery'
import type { WashCarDevice } from './api/washCar'

export const washKinds = {
  outdoor: { name: '外观智能洗车机', desc: '机器自动全自动外观清洗' },
  indoor: { name: '室内自助洗车机', desc: '自助室内清洁，通电 20 分钟' },
}
export type WashKind = keyof typeof washKinds

/** Reads the type of a machine or of an order, or the kind in a page's address. */
export const washKindOf = (type?: string): WashKind => ['1', 'indoor'].includes(type ?? '') ? 'indoor' : 'outdoor'

/** The programs of an automatic machine. */
export const washModes = [
  { value: '0', name: '智能机器外观清洗', desc: '智能机器外观清洗 快捷经济' },
  { value: '1', name: '智能机器外观清洗+自助内饰清洗', desc: '先智能机洗外观 再到自助工位自助清洗内饰' },
]

export const isMachineFree = ({ status = '' }: WashCarDevice) => ['ready', 'completed'].includes(status.toLowerCase())
export const isMachineRunning = ({ status = '' }: WashCarDevice) => status.toLowerCase() === 'running'

/** The run time in whole minutes, or 0 if it isn't known. */
export const runTimeOf = (minutes: unknown) => Math.max(0, Math.floor(Number(minutes) || 0))

function amountOf(value: unknown) {
  const amount = String(value ?? '').trim() === '' ? NaN : Number(value)
  return amount >= 0 ? amount : undefined
}

/** The price of a wash, or nothing if the machine has none. Then nobody can buy one. */
export function washPrice({ type, unitPrice, comboWashAmount }: WashCarDevice, mode = '') {
  const price = amountOf(unitPrice)
  return washKindOf(type) === 'outdoor' && mode === '1' ? amountOf(comboWashAmount) ?? price : price
}

/** Finds the machine's number in the text of a query. The key may have capital letters. */
export function extractMachineNo(query: unknown) {
  const pairs = typeof query === 'string' ? [...parseQueryString(query)] : []
  return pairs.find(([key]) => key.trim().toLowerCase() === 'machineno')?.[1].trim() ?? ''
}

/** Reads the code on a machine. Returns the machine's number, or the problem with the code. */
export function readMachineCode(text: string): { machineno: string, problem?: undefined } | { problem: string } {
  const code = readJson<{ type?: unknown, params?: unknown }>(text)
  if (typeof code === 'object' && String(code.type).toLowerCase() !== 'washcar') return { problem: '非洗车设备二维码' }
  const machineno = extractMachineNo(Object(code).params)
  return machineno ? { machineno } : { problem: '二维码内容无效' }
}

/** Lets the user scan a machine, and returns its number. If the code is no machine's, the user reads that, and it returns "". */
export async function scanMachine(options?: ScanOptions) {
  let machineno = ''
  await scanQrCode({
    ...options,
    success({ result }) {
      const code = readMachineCode(result)
      if (code.problem === undefined) machineno = code.machineno
      else toast(code.problem)
    },
  })
  return machineno
}
