import { queueModal } from '@/platform/pages'
import { position, type LocateOptions } from '@/platform/position'
import { isAndroid, isIos } from '@/platform/system'
import { rejectAfter } from '@/platform/timers'
import { noteUserAnswer, wasRefusedLately } from './refusals'

/** In ms. This leaves 3 s for a second, better position. */
const patience = 23000

export async function locate(options: LocateOptions) {
  try {
    return await rejectAfter(patience, (await position()).locate(options))
  } catch (error) {
    console.warn('定位失败:', (error as Error).message)
    return false
  }
}

const title = '定位未开启'

async function offerSettings(page?: string) {
  const question = { title, text: '请开启系统定位服务以使用位置功能', confirmText: '去设置' }
  const answer = await queueModal(modal => modal(question), page)
  if (answer?.confirm) await (await position()).openSettings()
  else if (answer) noteUserAnswer('service', false)
}

function explainSettings(page?: string) {
  const place = isIos ? '隐私' : '安全与隐私'
  const text = `为了根据您的位置展示信息, 请前往 “设置 > ${place} > 定位服务” 开启`
  noteUserAnswer('service', false)
  void queueModal(modal => modal({ title, text, showCancel: false }), page)
}

/** These phones ask the user only when the app looks for the position. After a refusal, the location service counts as off. */
export async function noteSystemRefusal() {
  if (!await (await position()).isOn()) noteUserAnswer('service', false)
}

export interface PositionSearch extends Pick<LocateOptions, 'greatestError'> {
  /** The messages show only on this page. */
  page?: string
  /** The page looks for the position by itself, so after a refusal it doesn't ask again for some time. */
  withoutTap?: boolean
}

export async function checkLocationService({ page, withoutTap }: PositionSearch = {}) {
  try {
    const isOn = await (await position()).isOn()
    if (isOn) noteUserAnswer('service', true)
    else if (!withoutTap || !wasRefusedLately('service')) await (isAndroid ? offerSettings(page) : explainSettings(page))
    return isOn
  } catch (error) {
    console.warn('定位检测异常:', error)
    return false
  }
}
