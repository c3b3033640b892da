/*
 * Holds the washing machines of each world and finds them by number. The objects are shared and
 * mutable: the wash orders write `status` on them as a wash starts, runs and ends, and the device
 * routes show the result.
 */
import type { WashCarDevice } from '../../../src/features/washCar/api/washCar.ts'
import { perWorld, type World } from '../../world.ts'

type Machine = WashCarDevice & { machineno: string }

const fragile = '100003'
/**
 * Needs only the number, so an order can be passed as well as a machine. A wash on this machine
 * stops halfway and ends as failed.
 */
export const breaksDown = ({ machineno }: Pick<Machine, 'machineno'>) => machineno === fragile

const outdoor = { type: '0', unitPrice: 15, comboWashAmount: 25, runTime: 5, remark: '预洗、泡沫、冲洗、风干，一次约 5 分钟' }
const indoor = { type: '1', unitPrice: 10, runTime: 20, remark: '吸尘器、水枪和毛巾架通电 20 分钟，自己动手洗' }

/**
 * The entries cover special cases: `Ready` with a capital still counts as free, and the machine
 * with null prices can be found but not ordered.
 */
export const machinesOf = perWorld((): Machine[] => [
  { id: '1', machineno: '100001', status: 'ready', ...outdoor, selfWashDeviceMachineno: '200001', address: '江畔云庭地下车库 B1 洗车区 1 号位' },
  { id: '2', machineno: '100002', status: 'running', ...outdoor, address: '江畔云庭地下车库 B1 洗车区 2 号位' },
  { id: '3', machineno: fragile, status: 'Ready', ...outdoor, address: '江畔云庭南门停车场' },
  { id: '4', machineno: '100004', status: 'ready', ...outdoor, unitPrice: null, comboWashAmount: null, address: '江畔云庭南门停车场' },
  { id: '5', machineno: '200001', status: 'ready', ...indoor, address: '江畔云庭地下车库 B1 自助工位 1' },
  {
    id: '6', machineno: '200002', status: 'completed', ...indoor, unitPrice: 2, runTime: 1, remark: '快速吸尘，通电 1 分钟',
    address: '江畔云庭地下车库 B1 自助工位 2',
  },
])

export const findMachine = (world: World, machineno: unknown) => machinesOf(world).find(machine => machine.machineno === String(machineno))
