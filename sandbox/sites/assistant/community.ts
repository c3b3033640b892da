/*
 * Runs the talks about halls, visitors, visits and repairs in a residential community. Each one
 * collects its details through askUser and the two shared choosers, sends them with one POST, and
 * turns a refusal into a spoken reason. Only bookHall goes back to its questions after a refusal,
 * while the others end there. Numbers, days and time slots are read from free text by small
 * parsers, which return undefined when they find nothing, so that the caller can choose a default
 * or ask again.
 */
import dayjs from 'dayjs'
import type { CommunityVenue } from '../../../src/features/venues/api/communityVenue.ts'
import type { Community, UserHouseInfo } from '../../../src/api/house.ts'
import { buildingsOf } from '../../ground/buildings.ts'
import { askUser, options, picture, reasonOf, say, yesOrNo, type Answer, type Flow, type UserInput, type FlowContext } from './flow.ts'

/** The keys are ids of communities, and the values are the ids of their halls. */
const halls: Record<string, string> = { 101: '1' }

/**
 * Reads a head count from free text. Digits win over Chinese numerals, and undefined leaves the
 * default to the caller: 10 for a hall, 1 for visitors.
 */
const numberIn = (text: string) => {
  // Dates and times are cut out first, as their digits are no head count: 12月5日，3位 would give 12,
  // but gives 3.
  const [digits] = /\d+/.exec(text.replace(/\d{4}-\d+-\d+|\d+[:：]\d+|[\d]+[月日号]/g, '')) ?? []
  // A numeral counts only right before 个, 位 or 人, so the 六 of 周六 is not taken for a number. 两位 is
  // read as 二, whose place in the list is 2.
  const word = /([一二两三四五六七八九十])(?:个|位|人)/.exec(text)?.[1]
  return digits ? Number(digits) : word ? Math.max(1, '零一二三四五六七八九十'.indexOf(word === '两' ? '二' : word)) : undefined
}

/**
 * The position of a letter is the number that dayjs gives that weekday, with Sunday as 0.
 */
const weekdays = '日一二三四五六'
/**
 * Tries today, tomorrow and the day after first, then a month with a date, then a weekday. The
 * result is undefined when the text names no day.
 */
function dayIn(text: string) {
  // The index found is also the number of days to add, so 明天 gives 1. The second letter is
  // required so that 今年 does not count as today.
  const inDays = ['今', '明', '后'].findIndex(word => new RegExp(`${word}(天|晚|早|日)`).test(text))
  const [, month, date] = /(\d{1,2})月(\d{1,2})/.exec(text) ?? []
  const [, weekday] = /(?:周|星期)([日天一二三四五六])/.exec(text) ?? []
  let day = dayjs()
  // A weekday means its next occurrence, with today included. On a Wednesday, 周一 gives (1 - 3 + 7)
  // % 7 = 5 days, and 周三 gives 0. 天 is replaced by 日 because only 日 stands in the list.
  if (inDays >= 0) day = day.add(inDays, 'day')
  else if (month) day = day.month(Number(month) - 1).date(Number(date))
  else if (weekday) day = day.add((weekdays.indexOf(weekday.replace('天', '日')) - day.day() + 7) % 7, 'day')
  else return undefined
  // A day that has already passed is meant for next year: 1月3日 said in December moves on by one
  // year. The comparison is by whole days, so today stays.
  return (day.isBefore(dayjs(), 'day') ? day.add(1, 'year') : day).format('YYYY-MM-DD')
}

async function* chooseCommunity({ callServer, request }: FlowContext, text: string, isOffered: (community: Community) => boolean) {
  const { longitude, latitude } = request.locationInfo
  // The coordinates are sent only when the request has a longitude.
  const all = await callServer<Community[]>('GET', '/app/userHouseInfo/selectCommunityListsByLatLng', {
    communityName: '', ...(longitude && { addressLongitude: longitude, addressLatitude: latitude }),
  })
  const offered = all.filter(isOffered)
  return yield* askUser({
    frames: [options({
      content: text, actionType: 'communityInfoList', fieldOptions: offered as object[] as Record<string, unknown>[],
      fieldConfig: { displayField: 'communityName', submitFields: ['communityId'] },
    })],
    state: 'community', next: offered[0]?.communityName,
  }, ({ text, data }) =>
    offered.find(({ communityId, communityName }) => communityId === data.communityId || text.includes(communityName!)))
}

/**
 * The community is asked for only when the user's own has no hall in the table above.
 */
export async function* bookHall(context: FlowContext): Flow {
  const { callServer, request } = context
  // The keys of halls are strings, so the id is converted, and a user without a house gets an
  // empty id that matches no hall.
  let communityId = String(request.houseInfo?.communityId ?? '')
  if (!halls[communityId]) {
    const hasHall = ({ communityId }: Community) => Boolean(halls[communityId!])
    const community = yield* chooseCommunity(context, '您的小区还没有可预约的场地，附近这些可以：', hasHall)
    communityId = String(community.communityId)
  }
  const venueId = halls[communityId]
  const hall = await callServer<CommunityVenue>('GET', `/app/communityVenue/${venueId}`)
  // The question opens with the description of the hall. After a refusal it becomes the server's
  // reason, and time, purpose and confirmation are all asked again. The loop ends only by a return
  // or an uncaught error.
  for (let question = `**${hall.name}**免费使用，最多 ${hall.capacity} 人。请选择日期和时间：`; ;) {
    const time = yield* askUser({
      frames: [options({ content: question, actionType: 'venueReservationTimeSlots', fieldOptions: [{ venueId, communityId }] })],
      state: 'time',
    }, ({ text, data }) => data.reservationDate && text.includes(data.reservationDate) ? data : undefined)
    const when = `${time.reservationDate} ${time.startTime}-${time.endTime}`
    // The reader accepts any text, so this is asked once per round. The whole sentence becomes the
    // purpose, and 合唱团排练，20人 gives 20 people.
    const { purpose, participantsCount } = yield* askUser({
      frames: [say('用来做什么，大约多少人？比如：合唱团排练，20 人。')], state: 'purpose', next: '合唱团排练，20人',
    }, ({ text }) => ({ purpose: text, participantsCount: numberIn(text) ?? 10 }))
    const { text } = yield {
      frames: [say(`${hall.name}，${when}，${purpose}`), yesOrNo('请确认预约', '确认预约')], state: 'order', next: '确认预约',
    }
    // Anything without a word of consent ends the talk, so an unclear reply books nothing.
    if (!/确认|好|是/.test(text)) return { frames: [say('好的，这次先不预约。')] }
    try {
      await callServer('POST', '/app/communityVenueReservation', { ...time, purpose, participantsCount })
      return { frames: [say(`预约好了：**${hall.name}**，${when}。\n\n地址：${hall.address}，请提前十分钟到场。`)] }
    } catch (error) {
      question = `${reasonOf(error)}：`
    }
  }
}

/**
 * Asks only when there is a real choice. A single house is returned at once, and no house gives
 * undefined, which the callers must handle.
 */
async function* chooseHouse({ callServer }: FlowContext, text: string): AsyncGenerator<Answer, UserHouseInfo | undefined, UserInput> {
  const houses = await callServer<UserHouseInfo[]>('GET', '/app/userHouseInfo/myList', { approvalStatus: '1' })
  // Unbound houses are left out. The joined name is both what the list displays and what the
  // reader looks for in the user's words.
  const named = houses.filter(({ isUnbind }) => isUnbind !== '1')
    .map(house => ({ ...house, houseName: `${house.communityName} ${house.doorNumber}` }))
  if (named.length < 2) return named[0]
  return yield* askUser({
    frames: [options({
      content: text, actionType: 'myHouseList', fieldOptions: named as object[] as Record<string, unknown>[],
      fieldConfig: { displayField: 'houseName', submitFields: ['houseId'] },
    })],
    state: 'house', next: named[0].houseName,
  }, ({ text, data }) => named.find(({ houseId, houseName }) => houseId === data.houseId || text.includes(houseName)))
}

const noHouseAnswer: Answer = { frames: [say('您还没有认证的房屋，请先[绑定房屋](/pagesSub/house/house)。')] }

export async function* inviteVisitor(context: FlowContext, wish: string): Flow {
  const { callServer } = context
  const house = yield* chooseHouse(context, '请访客到哪里？')
  if (!house) return noHouseAnswer
  // The day may already be in the opening wish, and then the question leaves it out. 周末有朋友来 names
  // no exact day, so it is asked for.
  let day = dayIn(wish)
  const { name, count } = yield* askUser({
    frames: [say(day ? '访客怎么称呼，几位？比如：周老师，2 位。' : '访客怎么称呼，几位，哪天来？比如：周老师，2 位，明天。')],
    state: 'visitor', next: '周老师，两位，明天来',
  }, ({ text }) => {
    // The reader also updates day outside itself: a day in this answer replaces the one from the
    // wish, and without one the earlier day stays. The name is the text before the first comma,
    // full stop or space, cut to 12 characters. 周老师，两位，明天来 gives 周老师, 2 and tomorrow.
    day = dayIn(text) ?? day
    return { name: text.split(/[，,。\s]/)[0].slice(0, 12), count: numberIn(text) ?? 1 }
  })
  // Today is the last resort when neither the wish nor the answer named a day.
  const visitorDate = day ?? dayjs().format('YYYY-MM-DD')
  try {
    await callServer('POST', '/app/visitorInvitation/addVisitorInvitation', {
      userHouseId: house.id, visitorName: name, visitorCount: count, visitorReason: '访友', visitorDate, licensePlate: '',
    })
  } catch (error) {
    return { frames: [say(`没有邀请成功：${reasonOf(error)}。`)] }
  }
  // The code for the visitor needs the invitation's id, which is taken from the first row of the
  // list. This relies on the list putting the new invitation first.
  const list = '/app/visitorInvitation/queryVisitorInvitationList'
  const { rows: [{ id }] } = await callServer<{ rows: { id: string }[] }>('GET', list, { pageNum: 1, pageSize: 1 })
  const invited = `邀请好了：**${name}**，${count} 位，${visitorDate} 到 ${house.communityName} ${house.doorNumber}。`
  return { frames: [say(`${invited}把这个码发给访客，在门岗出示就行。[QRCODE:ID:${id}]`)] }
}

const slotSettings = (totalDays: number, startHour: number, endHour: number) => [{ totalDays, startHour, endHour, intervalMinutes: 30 }]

/**
 * Shared by visits and repairs. It reads the text alone and pads the hours, so 9:00-9:30 becomes
 * 09:00 - 09:30. Other wording gives undefined, and askUser repeats the question.
 */
function readAppointment({ text }: { text: string }) {
  const [, day, from, to] = /(\d{4}-\d{1,2}-\d{1,2}) (\d{1,2}:\d\d)-(\d{1,2}:\d\d)/.exec(text) ?? []
  return day ? { day: dayjs(day).format('YYYY-MM-DD'), slot: `${from.padStart(5, '0')} - ${to.padStart(5, '0')}` } : undefined
}

/**
 * Here the user is the visitor, so any listed community is offered and the user's own nickname is
 * sent as the visitor's name.
 */
export async function* announceVisit(context: FlowContext): Flow {
  const { world, user, callServer } = context
  const { communityId, communityName } = yield* chooseCommunity(context, '您要去哪个小区？', () => true)
  const rooms = buildingsOf(world).filter(node => node.communityId === communityId)
  // Nodes with children are sent too, because the list uses parentId to show how rooms belong
  // together. The reader accepts only a node without children, by its id or by its door in the
  // text.
  const house = yield* askUser({
    frames: [options({
      content: `请选择**${communityName}**里要拜访的房屋：`, actionType: 'houseInfoList',
      fieldOptions: rooms.map(({ id, parentId, name }) => ({ houseId: id, parentId, visitHouse: name })),
    })],
    state: 'house',
  }, ({ text, data }) => rooms.find(({ id, door, hasChildren }) => !hasChildren && (id === data.houseId || text.includes(door))))
  const { day } = yield* askUser({
    frames: [options({ content: '什么时候到？', actionType: 'appointmentTimeSlots', fieldOptions: slotSettings(7, 8, 21) })], state: 'time',
  }, readAppointment)
  try {
    await callServer('POST', '/app/userCommunityVisitorRecord', {
      communityId, houseId: house.id, visitorName: user.nickName, visitTime: day, visitLicensePlate: '', visitReason: '访友',
    })
    const records = '/pagespropertyServices/visitorRegister/visitorRecord'
    return { frames: [say(`已登记：${day} 到访${communityName} ${house.door}。物业审批后会通知您，也可以[查看进度](${records})。`)] }
  } catch (error) {
    return { frames: [say(`没有登记成功：${reasonOf(error)}。`)] }
  }
}

/**
 * The first match decides, so locks stand before doors: 门锁坏了 gives 4, but would give 2 if the rows
 * were swapped. A wish that matches no row is sent as type 1.
 */
const repairTypes: [pattern: RegExp, type: string][] = [
  [/门锁|钥匙/, '4'], [/门|窗|五金|把手/, '2'], [/对讲|网|监控/, '3'], [/电梯|楼道|路灯|公共/, '5'],
]

/**
 * The opening wish is itself the description of the problem and also decides the repair type, so
 * the user is not asked for either.
 */
export async function* reportRepair(context: FlowContext, wish: string): Flow {
  const house = yield* chooseHouse(context, '哪套房屋需要维修？')
  if (!house) return noHouseAnswer
  const { day, slot } = yield* askUser({
    frames: [options({ content: '物业师傅什么时候上门方便？', actionType: 'appointmentTimeSlots', fieldOptions: slotSettings(7, 9, 18) })],
    state: 'time',
  }, readAppointment)
  // A bar in the wish would split the table cell, so it becomes a space here, while the POST sends
  // the wish unchanged. The empty line separates the table from the sentence before it.
  const { text } = yield {
    frames: [say([
      '请核对报修信息：', '', '| 项目 | 内容 |', '|---|---|', `| 房屋 | ${house.communityName} ${house.doorNumber} |`,
      `| 问题 | ${wish.replaceAll('|', ' ')} |`, `| 上门 | ${day} ${slot} |`,
    ].join('\n'))],
    state: 'confirm', next: '确认',
  }
  if (!/确认|好|是/.test(text)) return { frames: [say('好的，这次先不报修。')] }
  try {
    await context.callServer('POST', '/app/userCommunityFeedback', {
      showType: '1', communityId: house.communityId, address: house.doorNumber,
      repairType: repairTypes.find(([pattern]) => pattern.test(wish))?.[1] ?? '1',
      description: wish, appointmentTime: `${day} ${slot}`,
    })
    return { frames: [say('报修已提交，物业会电话联系您。[查看报修](/pagespropertyServices/repairRequest/repairRecord)')] }
  } catch (error) {
    return { frames: [say(`没有提交成功：${reasonOf(error)}。`)] }
  }
}

export async function showHall({ callServer }: FlowContext): Promise<Answer> {
  // The images come as one text separated by commas, and only the first is shown.
  const { name, carouselImageUrl = '' } = await callServer<CommunityVenue>('GET', '/app/communityVenue/1')
  return { frames: [say(`这是**${name}**：`), picture(carouselImageUrl.split(',')[0])] }
}
