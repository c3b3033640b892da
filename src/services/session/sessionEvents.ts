/** What the rooms below can't do by themselves: they say that something about the session is missing, here it is asked for. */
import { getLocalToken } from '@/api/localToken'
import { endCalls } from '@/api/request'
import { appEvents } from '@/platform/appEvents'
import { modal } from '@/platform/dialogs'
import { restart } from '@/platform/lifecycle'
import { askInTurn, endTurns, push, redirect, relaunch, topPage, type Page } from '@/platform/pages'
import { onStorageChange } from '@/platform/storage'
import { store } from '@/store'
import { beginAnew, forgetWanted, isSigningIn, rememberWanted } from './wantedPage'

let askingForLogin = false

/** Pages on which the user has said no: what these load by themselves doesn't ask again, only what is tapped there. */
const refused = new WeakSet<Page>()
function rememberRefusal(page: Page) {
  refused.add(page)
  page.scroller?.addEventListener('click', () => refused.delete(page), { once: true, capture: true })
}

async function askForLogin() {
  askingForLogin = true
  const hadSession = Boolean(store.token)
  /** What waits or runs now, or has begun meanwhile, would only lead to the same question. */
  function endOthers() {
    endTurns()
    if (hadSession) endCalls()
  }
  const page = topPage()
  rememberWanted()
  endTurns()
  const text = hadSession ? '登录已失效，是否前往登录？' : '登录后才能继续，是否前往登录？'
  const question = { title: '提示', text, cancelText: '暂不登录', confirmText: '去登录' }
  const answer = await askInTurn(() => modal(question).finally(endOthers))
  if (answer?.confirm) await push('/pagesSub/login/login').catch(() => {})
  else forgetWanted()
  if (page && hadSession && answer?.confirm === false) rememberRefusal(page)
  askingForLogin = false
}

function offerLogin() {
  const page = topPage()
  if (askingForLogin || isSigningIn() || (page && refused.has(page))) return false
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
  appEvents.on('userChanged', beginAnew)
  appEvents.on('sessionExpired', offerLogin)
  appEvents.on('userUnknown', offerRegistration)
  appEvents.on('communityMissing', findCommunity)
}
