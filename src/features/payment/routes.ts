/*
 * Maps page paths to the screens that show them, with a title and, for some, flags. The pages
 * under `pagesSub/pay` are marked `onlyFrom: 'app'`, while the password and wallet pages aren't.
 * `satisfies` checks the entries against `FeatureRoutes` but keeps the literal paths as keys. The
 * recharge payment names the wallet and recharge paths, with a leading slash, as its next actions,
 * so a renamed path must change there too.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const payment = {
  'pagesSub/pay/paymentCashier': { screen: 'PaymentCashier', title: '付款收银台', customNavBar: true, onlyFrom: 'app' },
  'pagesSub/pay/paymentAllinpayCashier': { screen: 'AllinpayCashier', title: '通联支付收银台', customNavBar: true, onlyFrom: 'app' },
  'pagesSub/pay/paymentResult': { screen: 'PaymentResult', title: '支付结果', customNavBar: true, onlyFrom: 'app' },
  'pagesSub/mime/paymentPasswordSetting': { screen: 'password/PasswordSetting', title: '支付密码设置' },
  'pagesSub/mime/paymentPasswordModify': { screen: 'password/PasswordChange', title: '修改支付密码' },
  'pagesSub/mime/paymentPasswordOldVerify': { screen: 'password/OldPassword', title: '验证旧密码' },
  'pagesSub/mime/paymentPasswordSmsVerify': { screen: 'password/SmsCheck', title: '验证手机号' },
  'pagesSub/mime/wallet/wallet': { screen: 'wallet/WalletPage', title: '我的钱包' },
  'pagesSub/mime/wallet/recharge': { screen: 'wallet/WalletRecharge', title: '账户充值' },
  'pagesSub/mime/wallet/balanceRecord': { screen: 'wallet/BalanceRecords', title: '账单明细' },
  'pagesSub/pay/paymentWebview': { screen: 'PaymentWebview', title: '支付', onlyFrom: 'app' },
} satisfies FeatureRoutes
