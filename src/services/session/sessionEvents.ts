/** Handles events of the session that come from all over the app, such as an expired session: here the user is asked to sign in. */
import { isTokenOfAnotherTab } from '@/api/localToken'
import { endCalls, quietly } from '@/api/request'
import { appEvents } from '@/platform/appEvents'
import { lifecycle, restart } from '@/platform/lifecycle'
import { askInTurn, endTurns, push, redirect, relaunch, topPage, type Page } from '@/platform/pages'
import { onStorageChange } from '@/platform/storage'
import { onPageTap } from '@/platform/taps'
import { store } from '@/store'
import { refreshHouses } from './houses'
import { closeAllPages, forgetWantedPages, isSigningIn, rememberWantedPages } from './wantedPage'

/** The open question, and the page on which it shows. Without a page it shows on every one. */
let asked: { page?: Page } | undefined

/**
 * The token of the expired session for which the user has declined to sign in again; "" if they have just signed out. For it, only a
 * tap asks again, not what a page loads by itself.
 */
let refused: string | undefined

async function askForLogin() {
  const own = asked = { page: topPage() }
  const { token } = store
  /** A link may have signed somebody in meanwhile. */
  const isMissing = () => store.token === token
  /** Ends other calls and questions, which would only lead to the same question. */
  function endOthers() {
    if (!isMissing()) return
    endTurns()
    if (token) endCalls()
  }
  rememberWantedPages()
  endTurns()
  const text = token ? '登录已失效，是否前往登录？' : '登录后才能继续，是否前往登录？'
  const question = { title: '提示', text, cancelText: '暂不登录', confirmText: '去登录' }
  const answer = await askInTurn(modal => modal(question).finally(endOthers))
  // Another page has opened over this one and asks instead.
  if (asked !== own) return
  if (isMissing()) {
    if (answer) refused = token
    if (answer?.confirm) await push('/pagesSub/login/login').catch(() => {})
    else forgetWantedPages()
  }
  asked = undefined
}

function offerLogin() {
  const isAsked = asked && (!asked.page || asked.page === topPage())
  if (isAsked || isSigningIn() || refused === store.token) return false
  void askForLogin()
  return true
}

async function offerRegistration() {
  const answer = await askInTurn(modal => modal({ title: '温馨提示', text: '您还未注册，是否前往注册?' }))
  if (answer?.confirm) void redirect('/pagesSub/login/register')
}

const findCommunity = async () => (await import('./communityDistance')).matchNearestCommunity()

/** If the user has changed in another browser tab, this tab starts again with the new user. */
async function followSession() {
  if (!isTokenOfAnotherTab()) return
  await relaunch('/pages/home/home').catch(() => {})
  restart()
}

/** Loads the houses again when the user is back. A binding may have ended meanwhile, and calls for that house would be refused. */
const followHouses = () => void (store.token && store.isAccountLoaded() && quietly(refreshHouses).catch(() => {}))

export function listenToSession() {
  onStorageChange('App-Token', followSession)
  // A sleeping browser tab gets no storage events, so it checks when it shows again.
  lifecycle.on('show', followSession)
  lifecycle.on('show', followHouses)
  appEvents.on('userReturned', () => (refused = undefined))
  appEvents.on('userChanged', () => {
    refused = store.token ? undefined : ''
    if (!store.token) return closeAllPages()
  })
  appEvents.on('sessionExpired', offerLogin)
  onPageTap(() => void (isSigningIn() || (refused = undefined)))
  appEvents.on('userUnknown', offerRegistration)
  appEvents.on('communityMissing', findCommunity)
}
