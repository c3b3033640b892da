/*
 * Manages contracts under which owners hand over an empty home to be looked after or let. A new
 * application and a request to cancel both wait for a decision, which a timer makes through
 * `decideTrusteeship` and which always approves. The contract objects are changed in place, so the
 * list route shows the new status at once, and the owner is told by message.
 */
import dayjs from 'dayjs'
import type { TrusteeshipApplication, TrusteeshipContract } from '../../../src/features/property/api/trusteeship.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { ownedHouse } from '../houses/houseBindings.ts'
import { sendMessage } from '../../ground/messages.ts'

type Contract = TrusteeshipContract & { id: string, userId: string, status: string }

const page = (title: string, number = 1) => `/cdn/paper/${number}.png?${new URLSearchParams({ title })}`
const contractPages = [page('空房代管合同'), page('空房代管合同（附件）', 2)].join(',')

/**
 * The year comes first and every part has a fixed width, so these dates can be compared as
 * strings.
 */
const inMonths = (months: number) => dayjs().add(months, 'month').format('YYYY-MM-DD')
const home = { houseId: '91', communityId: '101', communityName: '江畔云庭', doorNumber: '3幢1单元1202室' }

/**
 * The samples cover statuses "0", "1", "4" and "3", newest first. No timer is started here for the
 * one that is pending, so it waits until `decideTrusteeship` is called for it.
 */
export const trusteeshipsOf = perWorld((): Contract[] => [
  { ...home, id: '4', userId: '1', trusteeshipType: '0', startDate: inMonths(8), endDate: inMonths(10), status: '0' },
  {
    ...home, id: '3', userId: '1', trusteeshipType: '0', startDate: inMonths(-1), endDate: inMonths(2), status: '1',
    contractFileUrl: contractPages,
  },
  {
    ...home, id: '2', userId: '1', trusteeshipType: '1', startDate: inMonths(3), endDate: inMonths(7), status: '4',
    contractFileUrl: contractPages,
    rentalInfo: { rentContractFileUrl: page('房屋租赁合同') }, cancelReason: '想提前收回自住',
    cancelApprovalRemark: '租客已签约，请先与租客协商解约。',
  },
  {
    ...home, id: '1', userId: '1', trusteeshipType: '0', startDate: inMonths(-14), endDate: inMonths(-8), status: '3',
    contractFileUrl: contractPages,
    cancelReason: '提前回来住', cancelApprovalRemark: '已办理交接，钥匙已归还。',
  },
])

/**
 * Moves "0" to "1" and "2" to "3". Any other status is left alone without a message, so a timer
 * that fires after the decision was already made has no effect.
 */
export function decideTrusteeship(world: World, contract: Contract) {
  // Must be read before the status changes, because the message below still depends on it.
  const isNew = contract.status === '0'
  if (!isNew && contract.status !== '2') return
  Object.assign(contract, isNew ? { status: '1', contractFileUrl: contractPages } : {
    status: '3', cancelApprovalRemark: '同意，请到物业服务中心领取钥匙。',
  })
  sendMessage(world, contract.userId, {
    title: isNew ? '空房代管已生效' : '空房代管已取消', content: `${contract.communityName} ${contract.doorNumber}`,
    path: '/pagesProperty/vacant-rooms/vacant-rooms',
  })
}

export function trusteeships({ world, get, post, put }: Sandbox) {
  const contracts = trusteeshipsOf(world)
  const base = '/app/trusteeshipContract'
  Object.assign(dictionariesOf(world), {
    house_trusteeship_type: { 0: '房屋看护', 1: '委托出租' },
    house_trusteeship_status: { 0: '待审核', 1: '代管中', 2: '取消待审核', 3: '已取消', 4: '取消被驳回' },
  })
  // Decides after three minutes. `unref` keeps a waiting timer from holding the Node process open,
  // and the optional call allows for timers without that method.
  const decideLater = (contract: Contract) => void setTimeout(() => decideTrusteeship(world, contract), 3 * 60_000).unref?.()

  get(`${base}/list`, ({ user, query }) => pageOf(contracts.filter(({ userId }) => userId === user.userId), query))

  post(base, ({ user, body }) => {
    // The address is taken from the house that was found, not from the request, so the contract
    // cannot show a different one.
    const { houseId, communityId, communityName, doorNumber } = ownedHouse(world, user, body.houseId)
    const { trusteeshipType, startDate, endDate } = body as TrusteeshipApplication
    if (!['0', '1'].includes(String(trusteeshipType))) throw new Refusal('请选择代管类型')
    // The period may start today and may end on the day it starts. Writing the condition as a
    // negation also refuses missing dates, since comparing undefined gives false.
    if (!(startDate >= inMonths(0) && endDate >= startDate)) throw new Refusal('请选择代管周期')
    // The first new contract gets id "5" after the four samples. Cancelled contracts stay in the
    // list, which keeps these ids unique.
    const contract: Contract = {
      id: String(contracts.length + 1), userId: user.userId, houseId, communityId, communityName, doorNumber,
      trusteeshipType: String(trusteeshipType), startDate, endDate, status: '0',
    }
    contracts.unshift(contract)
    decideLater(contract)
  })

  put(base, ({ user, body }) => {
    const contract = contracts.find(({ id, userId }) => id === String(body.id) && userId === user.userId)
    if (!contract) throw new Refusal('代管记录不存在')
    // A running contract can be cancelled only if it is of type "0". After a refused cancellation
    // the owner may ask again, whatever the type.
    const mayCancel = contract.status === '4' || (contract.status === '1' && contract.trusteeshipType === '0')
    // The one change a user can request is status "2"; the approval itself comes from the timer.
    if (body.status !== '2' || !mayCancel) throw new Refusal('当前状态不能取消代管')
    Object.assign(contract, { status: '2', cancelReason: body.cancelReason })
    decideLater(contract)
  })
}
