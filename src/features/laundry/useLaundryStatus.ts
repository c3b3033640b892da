/*
 * Pairs each status of a laundry order with a label and a colour, and has a grey "—" as the
 * fallback.
 */
import { useDictStatus } from '@/composables/useDictStatus'
import { statusTable } from '@/utils/statusTable'

const statusOf = statusTable({
  pending_pickup: ['待取件', '#ff7a00'], washing: ['洗护中', '#1a81ec'], returned: ['已送回', '#7b61ff'], completed: ['已完成', '#36c67d'],
  cancelled: ['已取消', '#999999'],
}, ['—', '#999999'])

export const useLaundryStatus = () => useDictStatus('laundry_order_status', statusOf)
