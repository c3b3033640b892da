import { queryUserBalance, type WalletSummary } from '@/api/wallet'

/** The user's balance; nothing when it can't be asked for. */
export async function fetchWalletBalance(): Promise<WalletSummary> {
  return await queryUserBalance().catch(() => undefined) ?? { balance: 0 }
}
