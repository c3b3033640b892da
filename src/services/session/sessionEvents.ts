/**
 * Reacts when the user signs in or out, or when their session ends. For example, it asks the user to sign in again when the session has
 * expired.
 */
import { isTokenOfAnotherTab } from '@/api/localToken'
import { endCalls, quietly } from '@/api/request'
import { appEvents } from '@/platform/appEvents'
import { lifecycle, restart } from '@/platform/lifecycle'
import { queueModal, clearPopupQueue, push, redirect, relaunch, topPage, type Page } from '@/platform/pages'
import { onStorageChange } from '@/platform/storage'
import { onPageTap } from '@/platform/taps'
import { store } from '@/store'
import { refreshHouses } from './houses'
import { closeAllPages, forgetWantedPages, isSigningIn, rememberWantedPages } from './wantedPage'

/** The open question whether the user wants to sign in, and its page. When the app starts, it may ask before any page is open. */
let openQuestion: { page?: Page } | undefined

/**
 * After the user has answered the question or signed out, the app doesn't ask again until they tap the page. This is the token from that
 * moment, or "" for a guest.
 */
let answeredToken: string | undefined

async function askForLogin() {
  const thisQuestion = openQuestion = { page: topPage() }
  const { token } = store
  /** Whether the user has signed in while the question was open. A link can do that. */
  const hasSignedIn = () => store.token !== token
  /** Ends all other calls and questions. Otherwise they would lead to the same question again. */
  function endOthers() {
    if (hasSignedIn()) return
    clearPopupQueue()
    if (token) endCalls()
  }
  rememberWantedPages()
  clearPopupQueue()
  const text = token ? '登录已失效，是否前往登录？' : '登录后才能继续，是否前往登录？'
  const question = { title: '提示', text, cancelText: '暂不登录', confirmText: '去登录' }
  const answer = await queueModal(modal => modal(question).finally(endOthers))
  // Another page has opened meanwhile, and the app has asked again there. That question counts.
  if (openQuestion !== thisQuestion) return
  if (!hasSignedIn()) {
    if (answer) answeredToken = token
    if (answer?.confirm) await push('/pagesSub/login/login').catch(() => {})
    else forgetWantedPages()
  }
  openQuestion = undefined
}

function offerLogin() {
  const isAsked = openQuestion && (!openQuestion.page || openQuestion.page === topPage())
  if (isAsked || isSigningIn() || answeredToken === store.token) return false
  void askForLogin()
  return true
}

async function offerRegistration() {
  const answer = await queueModal(modal => modal({ title: '温馨提示', text: '您还未注册，是否前往注册?' }))
  if (answer?.confirm) void redirect('/pagesSub/login/register')
}

const findCommunity = async () => (await import('./communityDistance')).matchNearestCommunity()

/** If somebody has signed in or out in another browser tab, this tab restarts with the new session. */
async function restartForNewSession() {
  if (!isTokenOfAnotherTab()) return
  await relaunch('/pages/home/home').catch(() => {})
  restart()
}

/**
 * Loads the houses again when the user comes back to the app. A house may no longer belong to them. The server would then refuse all calls
 * for this house.
 */
const reloadHouses = () => void (store.token && store.isAccountLoaded() && quietly(refreshHouses).catch(() => {}))

export function listenToSession() {
  onStorageChange('App-Token', restartForNewSession)
  // A browser tab in the background may miss that event. So the app also checks the session when the tab shows again.
  lifecycle.on('show', restartForNewSession)
  lifecycle.on('show', reloadHouses)
  appEvents.on('userReturned', () => (answeredToken = undefined))
  appEvents.on('userChanged', () => {
    answeredToken = store.token ? undefined : ''
    if (!store.token) return closeAllPages()
  })
  appEvents.on('sessionExpired', offerLogin)
  onPageTap(() => void (isSigningIn() || (answeredToken = undefined)))
  appEvents.on('userUnknown', offerRegistration)
  appEvents.on('communityMissing', findCommunity)
}
