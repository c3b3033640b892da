import { quietly } from '@/api/failures'
import type { UserHouseInfo } from '@/api/house'
import { endCalls } from '@/api/token'
import { appEvents } from '@/platform/appEvents'
import { endAllModals } from '@/platform/dialogs'
import { lifecycle } from '@/platform/lifecycle'
import { arePagesHidden, queueModal, clearPopupQueue, push, redirect, topPage, type Page } from '@/platform/pages'
import { onStorageChange } from '@/platform/storage'
import { onPageTap } from '@/platform/taps'
import { store } from '@/store'
import { joinTexts } from '@/utils/shapes'
import { givenUpHouses, houseIn, isWaiting, refreshHouses } from './houses'
import { closeAllPages, followOtherTab, forgetWantedPages, isSigningIn, rememberWantedPages } from './wantedPage'

let openQuestion: { page?: Page } | undefined

let answeredToken: string | undefined

async function askForLogin() {
  const thisQuestion = openQuestion = { page: topPage() }
  const { token } = store
  const hasSignedIn = () => store.token !== token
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
  if (isAsked || arePagesHidden.value || isSigningIn() || answeredToken === store.token) return false
  void askForLogin()
  return true
}

async function offerRegistration() {
  const answer = await queueModal(modal => modal({ title: '温馨提示', text: '您还未注册，是否前往注册?' }))
  if (answer?.confirm) void redirect('/pagesSub/login/register')
}

const findCommunity = async () => (await import('./communityDistance')).matchNearestCommunity()

/** The user may have lost a house in the meantime, and the server refuses calls for such a house. */
const reloadHouses = () => void (store.token && store.isAccountLoaded() && quietly(refreshHouses).catch(() => {}))

/** An open form goes to the current house and its community, so the user must know that they have changed. */
function tellLostHouse(lost: Partial<UserHouseInfo>) {
  if (givenUpHouses.delete(lost.id ?? '')) return
  const nameOf = (house: Partial<UserHouseInfo>) => joinTexts(house.communityName, house.doorNumber)
  const reason = isWaiting(lost) ? '的绑定申请未通过或已取消' : '已不在您的房屋中'
  const house = houseIn()
  const next = !house ? '部分功能需要先绑定房屋' : isWaiting(house) ? `${nameOf(house)}仍在审核中` : `之后的操作将使用${nameOf(house)}`
  const message = { title: '当前房屋有变化', text: `${nameOf(lost)}${reason}，${next}`, showCancel: false, confirmText: '知道了' }
  // The message belongs to no page, because the login page may be on top, which closes now.
  void queueModal(modal => modal(message), '')
}

export function listenToSession() {
  onStorageChange('App-Token', followOtherTab)
  // A browser tab in the background may miss the change of the token, so the app checks the session when the tab shows.
  lifecycle.on('show', followOtherTab)
  lifecycle.on('show', reloadHouses)
  appEvents.on('userReturned', () => (answeredToken = undefined))
  appEvents.on('userChanged', () => {
    endAllModals() // The next user mustn't read what the previous one has sent.
    answeredToken = store.token ? undefined : ''
    if (!store.token) return closeAllPages()
  })
  appEvents.on('sessionExpired', offerLogin)
  onPageTap(() => void (isSigningIn() || (answeredToken = undefined)))
  appEvents.on('userUnknown', offerRegistration)
  appEvents.on('communityMissing', findCommunity)
  appEvents.on('houseLost', tellLostHouse)
}
