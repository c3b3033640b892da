/*
 * Keeps a wallet for each user and serves its balance, its records and its payment password.
 * Wallets live in a map per world and are opened on first use, with an invented history for some
 * users. The balance is not stored separately: it is the `balanceAfter` of the latest record, so
 * all changes have to go through `addRecord`. Other features use `changeBalance`, `balanceOf` and
 * `balanceRecordsOf`, while the password calls work on the same wallet objects.
 */
import dayjs from 'dayjs'
import type { BalanceChangeType, BalanceRecord } from '../../../src/features/payment/api/wallet.ts'
import { decryptField } from '../../ciphers.ts'
import { checkSmsCode } from '../../ground/account.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'

interface Wallet {
  /** The latest record comes first. */
  records: BalanceRecord[]
  /**
   * An empty text means that no password has been set.
   */
  password: string
  /**
   * Counts wrong tries since the last correct password or the last new one.
   */
  wrongTries: number
}

const walletsOf = perWorld(() => new Map<string, Wallet>())

export const payPassword = '135790'
/** This user has never used the wallet. */
const newUser = '4'
const triesAllowed = 5

/**
 * The oldest change comes first, because `openWallet` replays the list in this order. The running
 * balance must not drop below 0 on the way, or `addRecord` refuses and the wallet cannot open. For
 * user 1 it ends at 511.
 */
const earlierChanges: [daysAgo: number, type: BalanceChangeType, reason: string, amount: number][] = [
  [395, 'recharge', '微信充值', 200],
  [395, 'gift', '充值赠送', 20],
  [391, 'pay', '社区食堂 · 午餐', -18],
  [380, 'pay', '自助洗车', -15],
  [366, 'recharge', '支付宝充值', 100],
  [352, 'pay', '家庭保洁 2 小时', -88],
  [60, 'recharge', '微信充值', 500],
  [60, 'gift', '充值赠送', 60],
  [47, 'pay', '空调清洗', -129],
  [46, 'refund', '空调清洗 · 退款', 129],
  [33, 'pay', '羽毛球馆预约', -40],
  [21, 'pay', '油烟机清洗', -168],
  [12, 'pay', '社区食堂 · 晚餐', -26.5],
  [9, 'pay', '自助洗车', -15],
  [6, 'refund', '羽毛球馆预约 · 退款', 40],
  [3, 'pay', '社区食堂 · 早餐', -8.5],
  [1, 'pay', '家电维修上门费', -30],
]

/** The users have paid for different services, on different days, and other amounts. */
function earlierChangesOf(userId: string) {
  // User 1 has a shift of 0 and gets the list unchanged. User 3 has a shift of 2, so 200 becomes
  // 240 and 395 days become 397.
  const shift = Number(userId) - 1
  // A payment and its refund share the text before the dot, so they are left out together.
  // Otherwise a refund could remain without its payment.
  const nameOf = (reason: string) => reason.split(' · ')[0]
  const services = [...new Set(earlierChanges.filter(([, type]) => type === 'pay').map(([,, reason]) => nameOf(reason)))]
  // With a shift of 2, the services at index 1 and 4 are left out, which are the car wash and the
  // badminton hall.
  const unused = services.filter((_, index) => shift && (index + shift) % 3 === 0)
  return earlierChanges.filter(([,, reason]) => !unused.includes(nameOf(reason)))
    .map(([daysAgo, type, reason, amount]) => ({ daysAgo: daysAgo + shift, type, reason, amount: amount * (10 + shift) / 10 }))
}

/**
 * Sums are made in whole cents because decimals drift: 1.1 * 100 gives 110.00000000000001, and
 * rounding makes it 110.
 */
const cents = (amount: unknown) => Math.round(Number(amount) * 100)
/**
 * Payments are stored as negative amounts, so the total is made positive. Gifts are not part of
 * the recharge total, and refunds do not lower the payment total: user 1 starts with 800 recharged
 * and 538 paid.
 */
function sumChanges(records: BalanceRecord[], type: BalanceChangeType) {
  const changes = records.filter(({ changeType }) => changeType === type).map(({ balanceChange }) => cents(balanceChange))
  return Math.abs(changes.reduce((all, change) => all + change, 0)) / 100
}

function addRecord({ records }: Wallet, changeType: BalanceChangeType, changeReason: string, balanceChange: number, time = dayjs()) {
  const balanceAfter = (cents(records[0]?.balanceAfter ?? 0) + cents(balanceChange)) / 100
  // Refuses before the record is added, so a failed payment leaves the wallet as it was.
  if (balanceAfter < 0) throw new Refusal('余额不足')
  // The length gives a unique id only as long as records are never removed.
  const id = String(records.length + 1)
  records.unshift({ id, changeType, changeReason, createTime: time.format('YYYY-MM-DD HH:mm:ss'), balanceChange, balanceAfter })
}

function openWallet(userId: string) {
  // Users with an id of 10 or more also start with no records and no password.
  const isUsed = Number(userId) < 10 && userId !== newUser
  const wallet: Wallet = { records: [], password: isUsed ? payPassword : '', wrongTries: 0 }
  if (isUsed) {
    // The hour and minute come from the index, so two changes on one day keep their order: the
    // first two are at 08:00 and 09:07.
    earlierChangesOf(userId).forEach(({ daysAgo, type, reason, amount }, index) =>
      addRecord(wallet, type, reason, amount, dayjs().subtract(daysAgo, 'day').hour(8 + index % 12).minute(index * 7 % 60)))
  }
  return wallet
}

function walletOf(world: World, userId: string) {
  const wallets = walletsOf(world)
  if (!wallets.has(userId)) wallets.set(userId, openWallet(userId))
  return wallets.get(userId)!
}

export const balanceRecordsOf = (world: World, userId: string): readonly BalanceRecord[] => walletOf(world, userId).records
export const balanceOf = (world: World, userId: string) => walletOf(world, userId).records[0]?.balanceAfter ?? 0

/** A negative amount is a payment, which is refused if the balance is too low. */
export const changeBalance = (world: World, userId: string, type: BalanceChangeType, reason: string, amount: number) =>
  addRecord(walletOf(world, userId), type, reason, amount)

export function wallet(sandbox: Sandbox) {
  const { world, get } = sandbox
  payPasswords(sandbox)
  get('/app/user/balance/query', ({ user }) => {
    const { records } = walletOf(world, user.userId)
    return {
      balance: balanceOf(world, user.userId),
      totalRecharge: sumChanges(records, 'recharge'),
      totalPay: sumChanges(records, 'pay'),
      payChannel: 'TL_PAY',
    }
  })
  get('/app/user/balance/record/page', ({ user, query }) => {
    const { records } = walletOf(world, user.userId)
    return pageOf(records.filter(({ changeType }) => !query.changeType || changeType === query.changeType), query).fields
  })
}

function payPasswords({ world, get, post }: Sandbox) {
  const base = '/app/user/balance/payPassword'
  // Four wrong tries leave one attempt, and the fifth locks the password.
  const isLocked = ({ wrongTries }: Wallet) => wrongTries >= triesAllowed

  function checkPassword(wallet: Wallet, password: unknown) {
    if (!wallet.password) throw new Refusal('尚未设置支付密码', 'PAY_PASSWORD_NOT_SET')
    // Once the wallet is locked, even the correct password falls through to the refusal and counts
    // as another try.
    if (!isLocked(wallet) && decryptField(password) === wallet.password) return void (wallet.wrongTries = 0)
    wallet.wrongTries++
    const locked = isLocked(wallet)
    throw new Refusal(locked ? '支付密码已锁定' : '支付密码错误', locked ? 'PAY_PASSWORD_LOCKED' : 'PAY_PASSWORD_ERROR', {
      locked, remainingAttempts: Math.max(0, triesAllowed - wallet.wrongTries),
    })
  }

  // Checks everything before it writes, so a refused password leaves the old one in place.
  function setPassword(wallet: Wallet, { password, confirmPassword }: Record<string, unknown>) {
    const text = decryptField(password)
    if (!/^\d{6}$/.test(text)) throw new Refusal('支付密码须为6位数字')
    if (text !== decryptField(confirmPassword)) throw new Refusal('两次输入的密码不一致')
    // Refuses one repeated digit, as in 111111, and any run up or down, such as 234567 or 876543.
    if (/^(\d)\1+$/.test(text) || ['0123456789', '9876543210'].some(run => run.includes(text))) {
      throw new Refusal('支付密码过于简单')
    }
    // Setting the tries back to 0 also unlocks the wallet.
    Object.assign(wallet, { password: text, wrongTries: 0 })
  }

  get(`${base}/status`, ({ user }) => {
    const wallet = walletOf(world, user.userId)
    return { configured: Boolean(wallet.password), locked: isLocked(wallet) }
  })
  post(`${base}/verify`, ({ user, body }) => checkPassword(walletOf(world, user.userId), body.password))
  // If nobody is signed in, reading `user` throws an error, and the call is refused.
  post(`${base}/smsCode/verify`, ({ user, body }) => void (user && checkSmsCode(body.smsCode)))
  post(`${base}/initialize`, ({ user, body }) => {
    const wallet = walletOf(world, user.userId)
    if (wallet.password) throw new Refusal('支付密码已设置')
    setPassword(wallet, body)
  })
  post(`${base}/change`, ({ user, body }) => {
    const wallet = walletOf(world, user.userId)
    // This must come first, since `setPassword` does not ask for the old password. A locked wallet
    // is therefore refused here.
    checkPassword(wallet, body.oldPassword)
    setPassword(wallet, body)
  })
  // Needs an SMS code instead of the old password, so it also works for a locked wallet.
  post(`${base}/reset`, ({ user, body }) => {
    checkSmsCode(body.smsCode)
    setPassword(walletOf(world, user.userId), body)
  })
}
