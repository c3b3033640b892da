/*
 * Serves the votes of a community, the detail of one vote and the casting of a ballot, all from
 * example data built once per world. The stored options keep fixed starting counts, while ballots
 * cast here go into a map by user id. The two are added up only when a detail is read, so a posted
 * ballot shows in the next answer without any count being rewritten. The list and the detail both
 * work out from that map whether the user has joined.
 */
import type { BallotVote, VoteItem } from '../../../src/features/votes/api/ballotVote.ts'
import { photoOf } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type User } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { homeIn } from '../houses/houseBindings.ts'

type Option = [content: string, votes: number, icon?: string]

interface Stored extends BallotVote {
  id: string
  communityId: string
  voteType: string
  voteCnt: number
  options: (VoteItem & { id: string })[]
  /** The options' own `selectedCnt` doesn't include these votes. */
  ballots: Map<string, string[]>
}

/**
 * Takes the date from the moment `days` away and puts a fixed clock time after it, so a vote opens
 * at 09:00 and closes at 18:00 whatever the time of day the data is built.
 */
const inDays = (days: number, clock: string) => `${inHours(days * 24).slice(0, 10)} ${clock}`

export const votesOf = perWorld(() => {
  // Option ids join the vote's id and the option's place counted from 1, so the first option of
  // vote 3 is `31`, the id its example ballot names. Moving options therefore changes what that
  // ballot means. `more` is spread last and can replace a default, as vote 1 does with its
  // community.
  const vote = (
    id: string, title: string, [start, end]: [number, number], [voteType, voteCnt]: [string, number], options: Option[],
    more: Partial<Stored>,
  ): Stored => ({
    id, title, voteType, voteCnt, communityId: '101', startTime: inDays(start, '09:00:00'), endTime: inDays(end, '18:00:00'),
    joinStatus: '0', ballots: new Map(),
    options: options.map(([content, selectedCnt, icon], index) =>
      ({ id: `${id}${index + 1}`, content, selectedCnt, imageUrl: icon && photoOf(icon, '480x360') })),
    ...more,
  })
  return [
    vote('6', '明年春天，中心花园种什么', [-2, 12], ['4', 2], [
      ['樱花大道', 86, 'rose/flower'], ['向日葵花田', 41, 'flower'], ['郁金香花境', 63, 'flower-tulip'], ['四季桂花', 52, 'leaf'],
    ], {
      introduction: '四种方案，每人可选两种，得票最多的两种将在三月种下。',
      description: '<p>中心花园有 <strong>320 平方米</strong> 的花坛需要更新，费用从公共收益中支出。</p><p>种植由社区花友会和物业一起完成，欢迎报名。</p>',
    }),
    vote('5', '地下车库是否加装智能充电桩', [-5, 9], ['1', 1], [['同意，按方案一加装 24 个', 132], ['同意，先试点 8 个', 97], ['暂不加装', 35]], {
      introduction: '业主委员会就加装充电桩征求全体业主意见。',
      description: '<p>方案一一次安装到位，预计工期 <span style="color: #e60000">20 天</span>；方案二先在 B 区试点三个月。</p>'
        + '<ul><li>不占用固定车位</li><li>电费按表计量，不分摊</li></ul>',
    }),
    vote('4', '老年活动室的新名字', [4, 18], ['1', 1], [['江畔茶话', 0], ['银杏会客厅', 0], ['慢时光', 0]], { introduction: '四天后开始投票。' }),
    vote('3', '儿童乐园改造方案', [-40, -12], ['3', 1], [
      ['森林树屋', 148, 'tree-evergreen'], ['攀爬乐园', 96, 'pinwheel'], ['沙池水乐园', 71, 'beach-ball'],
    ], { introduction: '三个方案的效果图都在里面。', description: '<p>得票最高的方案将于下月开工。</p>', ballots: new Map([['1', ['31']]]) }),
    vote('2', '电梯广告收益怎么用', [-90, -60], ['2', 2], [['更换单元门禁', 120], ['增加垃圾分类亭', 64], ['存入维修资金', 158]], { introduction: '每人可选两项。' }),
    vote('1', '桂花节的日子', [-3, 6], ['1', 1], [['周六下午', 28], ['周日上午', 33]], { introduction: '一起做桂花糕。', communityId: '102' }),
  ]
})

export function ballotVotes({ world, get, post }: Sandbox) {
  const votes = votesOf(world)
  const base = '/app/ballotVoteConfig'

  function findVote(id: unknown) {
    const vote = votes.find(vote => vote.id === String(id))
    if (!vote) throw new Refusal('投票不存在')
    return vote
  }

  const rowOf = ({ id, title, introduction, startTime, endTime, ballots }: Stored, { userId }: User): BallotVote =>
    ({ id, title, introduction, startTime, endTime, joinStatus: ballots.has(userId) ? '1' : '0' })

  // Adds the ballots to the starting counts. In vote 3 the one ballot for `31` turns 148 into 149,
  // the total is 149 + 96 + 71 = 316, and the rate is 47.2 after rounding to one decimal.
  function itemsOf({ options, ballots }: Stored, hasVoted: boolean): VoteItem[] {
    const chosenIds = [...ballots.values()].flat()
    const countChoices = (optionId: string) => chosenIds.filter(id => id === optionId).length
    const counted = options.map(option => ({ ...option, selectedCnt: option.selectedCnt! + countChoices(option.id) }))
    const total = counted.reduce((sum, { selectedCnt }) => sum + selectedCnt, 0)
    // Until the user has voted, both the count and the rate are left out. Someone who has voted
    // makes the total at least 1, so the division never meets a zero total.
    return counted.map(({ selectedCnt, ...option }) =>
      hasVoted ? { ...option, selectedCnt, rate: Math.round(selectedCnt / total * 1000) / 10 } : option)
  }

  get(`${base}/list`, ({ query, user }) =>
    pageOf(votes.filter(({ communityId }) => communityId === query.communityId).map(vote => rowOf(vote, user)), query))

  get(`${base}/:id`, ({ params, user }): BallotVote => {
    const vote = findVote(params.id)
    const selectedResult = vote.ballots.get(user.userId)
    const { description, voteType, voteCnt } = vote
    return { ...rowOf(vote, user), description, voteType, voteCnt, selectedResult, voteItemList: itemsOf(vote, !!selectedResult) }
  })

  post(base, ({ user, body }) => {
    const { communityId, startTime, endTime, voteType, voteCnt, options, ballots } = findVote(body.id)
    homeIn(world, user, communityId)
    const now = inHours(0)
    // The times are compared as text, which follows time order because the year comes first and
    // the parts have fixed widths. The exact start and end moments are refused too.
    if (now <= startTime || now >= endTime) throw new Refusal('当前不在投票时间范围内')
    if (ballots.has(user.userId)) throw new Refusal('您已投过票，每人只能投一次')
    // Ids become strings and duplicates fall away, so `[31, 31]` is one choice. Anything but an
    // array becomes an empty list, which needs the length check below because `every` is true for
    // an empty list.
    const chosen = Array.isArray(body.selectedResult) ? [...new Set<string>(body.selectedResult.map(String))] : []
    if (!chosen.length || !chosen.every(id => options.some(option => option.id === id))) throw new Refusal('请选择投票内容')
    // Only types 2 and 4 use `voteCnt` as the limit; other types allow one choice whatever their
    // `voteCnt` says.
    const maxChoices = ['2', '4'].includes(voteType) ? voteCnt : 1
    if (chosen.length > maxChoices) throw new Refusal(`最多选择${maxChoices}项`)
    ballots.set(user.userId, chosen)
  })
}
