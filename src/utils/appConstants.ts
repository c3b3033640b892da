/*
 * Gathers fixed names and values in one object, and passes on the rental states with them. The
 * default position is put together when the module loads: its address is the last part of the
 * region, so "a-b-c" gives "c".
 */
import { envConfig } from '@/envConfig'
import { rentalBorrowType, rentalStatus } from './rentalStates'

export const appConstants = {
  storage: {
    userInfo: 'userInfo',
    commonlyUsedList: 'commonlyUsedList',
    currentCommunity: 'currentCommunity',
    currentHouse: 'currentHouse',
    neighborhood: 'neighborhood',
  },
  isOldMode: 'isOldMode',
  searchHistoryList: 'searchHistoryList',
  rentalStatus,
  rentalBorrowType,
  yesNo: { YES: '1', NO: '0' },
  /** The coordinates are in GCJ-02, the system of Chinese maps. */
  defaultPosition: { ...envConfig.addressDefaultCentre, address: envConfig.DEFAULT_REGION.split('-').at(-1)! },
} as const
