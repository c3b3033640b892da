/*
 * Maps the paths of the renovation pages to their screens and titles; `satisfies` checks the table
 * against `FeatureRoutes` but keeps its exact keys in the type.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const renovation = {
  'pagesProperty/renovation/renovation': { screen: 'RenovationHome', title: '装修登记', customNavBar: true },
  'pagesProperty/renovation/filing-list': { screen: 'FilingList', title: '备案清单', customNavBar: true },
  'pagesProperty/renovation/voucher': { screen: 'FilingVoucher', title: '装修凭证', customNavBar: true },
  'pagesProperty/renovation/form': { screen: 'FilingPage', title: '装修备案' },
  'pagesProperty/renovation/deposit-pay': { screen: 'DepositPayment', title: '押金缴交' },
} satisfies FeatureRoutes
