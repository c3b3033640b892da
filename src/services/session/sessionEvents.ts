/** What the rooms below can't do by themselves: they say that something about the session is missing, here it is asked for. */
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

/** The question that waits for its answer, and the page that it is for; without one it shows on every page. */
let asked: { page?: Page } | undefined

/**
 * The expired session for which the user has said no, or has come back from the login page; no session, "", for who has just
 * signed out. What pages load by themselves on the way doesn't ask for another one, only what is tapped on them.
 */
let refused: string | undefined

async function askForLogin() {
  const own = asked = { page: topPage() }
  const { token } = store
  /** A link may sign somebody in meanwhile, who wasn't asked. */
  const isMissing = () => store.token === token
  /** What waits or runs now, or has begun meanwhile, would only lead to the same question. */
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
  // A page that has opened over this one asks in its place.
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

/** Somebody has signed out, or in as somebody else, in another tab of the browser: this one begins anew with them. */
async function followSession() {
  if (!isTokenOfAnotherTab()) return
  await relaunch('/pages/home/home').catch(() => {})
  restart()
}

/** Meanwhile an owner, the property or another phone may have ended a binding: all that was sent for that house would be refused. */
const followHouses = () => void (store.token && store.isAccountLoaded() && quietly(refreshHouses).catch(() => {}))

export function listenToSession() {
  onStorageChange('App-Token', followSession)
  // A tab that the browser had put to sleep, or kept whole for the way back, hears nothing of it before.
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
