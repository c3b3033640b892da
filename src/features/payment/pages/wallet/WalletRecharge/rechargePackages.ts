/*
 * Picks the recharge package for an amount and writes amounts briefly. Amounts may be numbers or
 * texts, so they are converted before comparing.
 */
import { stockTypes } from '@/api/states'
import type { RechargePackage } from '@/features/payment/api/wallet'

export const isSoldOut = ({ stockType, stock }: RechargePackage) => stockType === stockTypes.limited && (Number(stock) || 0) <= 0

const giftOf = (offer: RechargePackage) => Number(offer.giftAmount) || 0

export function matchRechargePackage(offers: RechargePackage[], amount: number) {
  if (amount < 1) return undefined
  // `filter` makes a new list, so sorting leaves the caller's order alone. The largest package
  // within the amount wins, then the larger gift.
  return offers
    .filter(offer => !isSoldOut(offer) && Number(offer.rechargeAmount) <= amount)
    .sort((a, b) => Number(b.rechargeAmount) - Number(a.rechargeAmount) || giftOf(b) - giftOf(a))[0]
}

/**
 * 100 gives '100', 12.5 gives '12.50', and what isn't a number gives '0'.
 */
export const toShortMoney = (amount: unknown) => Number(amount) % 1 ? Number(amount).toFixed(2) : String(Number(amount) || 0)
