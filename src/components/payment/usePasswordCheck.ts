/*
 * Drives the entry of a payment password, from the query whether one is set to the server's
 * verdict on six digits. start begins a run, press collects the keys and verifies at the sixth
 * digit, and stop ends the run. A missing or locked password leads through a dialog to another
 * page, and onReturn tells the owner when the user is back. start and stop both raise the run
 * number, and steps that wait for the server or a dialog compare it afterwards, so that late
 * answers have no effect.
 */
import { onScopeDispose, reactive, ref } from 'vue'
import type { ApiError } from '@/api/failures'
import {
  getPayPasswordStatus, isPayPasswordLocked, isWrongPayPassword, verifyPayPassword, type PayPasswordRefusal,
} from '@/api/wallet'
import { onAppEvent } from '@/platform/appEvents'
import { pageDialogs } from '@/platform/dialogs'
import { onPageShow, push } from '@/platform/pages'
import { encrypt } from '@/utils/crypto/encrypt'

const settingPage = '/pagesSub/mime/paymentPasswordSetting'
const smsPage = '/pagesSub/mime/paymentPasswordSmsVerify'

const notSet = { title: '提示', text: '您尚未设置支付密码，请先完成设置', cancelText: '暂不设置', confirmText: '去设置' }
const lockedText = '支付密码输入错误次数过多，已被锁定'
const locked = { title: '支付密码已锁定', text: lockedText, cancelText: '取消', confirmText: '重置密码' }

/**
 * Keeps the length, so the display still shows as many marks once the digits are gone.
 */
const hideDigits = (digits: string) => digits.replace(/\d/g, '●')

interface PasswordCheckEvents {
  onVerified: (data: object) => void
  onCancel: (status: 'cancel' | 'navigate-failed') => void
  onReturn: () => void
}

export function usePasswordCheck({ onVerified, onCancel, onReturn }: PasswordCheckEvents) {
  const { modal } = pageDialogs()
  const digits = ref('')
  const error = ref('')
  /** "off": the keypad is disabled, and the error says why. "asking": a dialog is open. */
  const state = ref<'closed' | 'loading' | 'ready' | 'verifying' | 'off' | 'asking'>('closed')
  /** Counts the wrong passwords, because the server may not say how many tries are left. */
  let failures = 0
  let run = 0
  // Tells a return from the other page apart from other times when this page is shown, and
  // prevents a second push.
  let isOnSettingPage = false

  async function start() {
    const thisRun = ++run
    digits.value = error.value = ''
    failures = 0
    state.value = 'loading'
    try {
      const status = await getPayPasswordStatus()
      if (thisRun !== run) return
      // An answer without this field counts as "not set" as well.
      if (status.configured !== true) await offerPage(notSet, settingPage)
      else if (status.locked === true || status.isLocked === true) await offerPage(locked, smsPage)
      else state.value = 'ready'
    } catch (failure) {
      if (thisRun !== run) return
      error.value = (failure as ApiError).msg || '查询支付密码状态失败'
      state.value = 'off'
    }
  }

  async function offerPage(question: typeof notSet, page: string) {
    // Takes over the current run instead of starting one, so a stop while the dialog is open voids
    // the user's answer.
    const thisRun = run
    state.value = 'asking'
    const { confirm } = await modal(question)
    if (thisRun !== run) return
    if (confirm) await openSettingPage(page)
    else onCancel('cancel')
  }

  async function openSettingPage(page: string) {
    if (isOnSettingPage || state.value === 'verifying') return
    digits.value = ''
    // Set before the push is awaited, so a second tap in the meantime does nothing.
    isOnSettingPage = true
    try {
      await push(page)
      state.value = 'closed'
    } catch {
      isOnSettingPage = false
      // In the other states the keypad is still there and the user can go on. After a dialog
      // nothing is left on the screen, so the request ends.
      if (state.value === 'asking' || state.value === 'closed') onCancel('navigate-failed')
    }
  }

  onAppEvent('userReturned', () => void (state.value === 'off' && start()))
  onPageShow(() => {
    if (!isOnSettingPage) return
    isOnSettingPage = false
    onReturn()
  })

  async function press(key: string) {
    if (state.value !== 'ready') return
    error.value = ''
    digits.value = key === 'delete' ? digits.value.slice(0, -1) : digits.value + key
    if (digits.value.length === 6) await verify()
  }

  async function verify() {
    const thisRun = run
    // Set before anything is awaited, so press ignores a seventh digit.
    state.value = 'verifying'
    try {
      // encrypt receives the real digits, but its result is awaited only after they have been
      // masked, so they don't stay in the state meanwhile.
      const password = encrypt(digits.value)
      digits.value = hideDigits(digits.value)
      const data = await verifyPayPassword({ password: await password })
      if (thisRun === run) onVerified(data ?? {})
    } catch (failure) {
      if (thisRun === run) showRefusal(failure as ApiError)
    }
  }

  function showRefusal(failure: ApiError) {
    digits.value = ''
    state.value = 'ready'
    if (failure.code === 401) return // the user is asked to sign in again
    if (!isWrongPayPassword(failure)) return void (error.value = failure.msg || '网络异常，请检查网络')
    const details = (failure.data ?? {}) as PayPasswordRefusal
    // The presence of a key is enough, whatever its value: with remainingAttempts 0, the server
    // keeps count and the app doesn't.
    const isCountedByServer = ['locked', 'isLocked', 'remainingAttempts', 'attemptsRemaining'].some(key => key in details)
    if (!isCountedByServer) failures++
    const isLocked = details.locked === true || details.isLocked === true
      || isPayPasswordLocked(failure) || (!isCountedByServer && failures >= 3)
    // Without either field this is NaN, which isn't above 0, so the message of the failure is
    // shown instead. A value of 4 gives "还可输入4次".
    const triesLeft = Number(details.remainingAttempts ?? details.attemptsRemaining)
    error.value = isLocked ? lockedText : triesLeft > 0 ? `支付密码错误，还可输入${triesLeft}次` : failure.msg || '支付密码错误，请重新输入'
    if (isLocked) void offerPage(locked, smsPage)
  }

  function stop() {
    run++
    digits.value = hideDigits(digits.value)
    state.value = 'closed'
  }
  onScopeDispose(stop)

  return reactive({ digits, error, state, start, stop, press, resetPassword: () => openSettingPage(smsPage) })
}

export type PasswordCheck = ReturnType<typeof usePasswordCheck>
