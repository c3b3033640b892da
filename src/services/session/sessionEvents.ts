/** What the rooms below can't do by themselves: they say that something about the session is missing, here it is asked for. */
import { getLocalToken } from '@/api/localToken'
import { appEvents } from '@/platform/appEvents'
import { askInTurn, modal } from '@/platform/dialogs'
import { restart } from '@/platform/lifecycle'
import { push, redirect, relaunch, topPage } from '@/platform/pages'
import { onStorageChange } from '@/platform/storage'
import { store } from '@/store'
import { forgetWanted, rememberWanted } from './wantedPage'

let askingForLogin = false

async function askForLogin() {
  askingForLogin = true
  rememberWanted()
  const text = getLocalToken() ? '登录已失效，是否前往登录？' : '登录后才能继续，是否前往登录？'
  const question = { title: '提示', text, cancelText: '暂不登录', confirmText: '去登录' }
  const { confirm } = await askInTurn(() => modal(question))
  askingForLogin = false
  if (confirm) void push('/pagesSub/login/login')
  else forgetWanted()
}

function offerLogin() {
  const isSigningIn = topPage()?.path.startsWith('pagesSub/login/')
  if (askingForLogin || isSigningIn) return false
  void askForLogin()
  return true
}

async function offerRegistration() {
  const { confirm } = await modal({ title: '温馨提示', text: '您还未注册，是否前往注册?' })
  if (confirm) void redirect('/pagesSub/login/register')
}

const findCommunity = async () => (await import('./communityDistance')).matchNearestCommunity()

/** Somebody has signed out, or in as somebody else, in another tab of the browser: this one begins anew with them. */
async function followSession() {
  if (getLocalToken() === store.token) return
  await relaunch('/pages/home/home').catch(() => {})
  restart()
}

export function listenToSession() {
  onStorageChange('App-Token', followSession)
  appEvents.on('sessionExpired', offerLogin)
  appEvents.on('userUnknown', offerRegistration)
  appEvents.on('communityMissing', findCommunity)
}
