/*
 * Checks the voting rules twice: through the pages, and by calling the API directly, where the
 * page can't prevent a wrong choice. The results are compared with the ballots stored in the
 * sandbox.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { topPage } from '@/platform/pages'
import { votesOf } from '~/sandbox/features/votes/ballotVotes'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'
import { refusalPattern, sandbox } from '~/test/sandbox'
import { submitBallotVote } from '../api/ballotVote'

const votes = votesOf(sandbox.world)
/**
 * A vote's ballots are stored by user id, and '1' is the user of `signIn()` without arguments.
 */
const ballotOf = (id: string) => votes.find(vote => vote.id === id)!.ballots.get('1')
const option = (name: RegExp) => page().getByRole<HTMLButtonElement>('checkbox', { name })

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a user can\'t choose more options than allowed, and a second tap on the button doesn\'t vote again', async () => {
  await openApp('/pagesProperty/ballotVote/ballotVote')
  await tap('明年春天，中心花园种什么')
  await tap('樱花大道')
  await tap('向日葵花田')
  // Two chosen options reach this vote's limit, so the others are locked until one is given up.
  expect(option(/郁金香/).disabled).toBe(true)
  await tap('向日葵花田')
  await tap('郁金香花境')
  const send = page().getByText('确定')
  fireEvent.click(send)
  // Follows at once, before the first vote can be answered.
  fireEvent.click(send)
  await waitFor(() => page().getByText('87票 35.7%'))
  expect(page().queryByText('确定')).toBeNull()
  expect(option(/樱花/).disabled).toBe(true)
  expect(ballotOf('6')).toEqual(['61', '63'])
})

test('if the user has already voted on another phone, the second vote is refused, and the page shows the first one', async () => {
  await openApp('/pagesProperty/ballotVote/detail?id=5')
  await tap('暂不加装')
  // Votes past the page, as another phone would. The page still offers the choice, so the next tap
  // sends the second vote.
  await submitBallotVote({ id: '5', selectedResult: ['51'] })
  await tap('确定')
  await waitFor(() => dialogs().getByText(refusalPattern('您已投过票，每人只能投一次')))
  await waitFor(() => page().getByText(/^133票/))
  expect(ballotOf('5')).toEqual(['51'])
})

test('before and after the voting time, a vote opens only for users who have voted', async () => {
  await openApp('/pagesProperty/ballotVote/ballotVote')
  await tap('老年活动室的新名字')
  await waitFor(() => dialogs().getByText('当前不在投票时间范围内'))
  expect(topPage()!.path).toBe('pagesProperty/ballotVote/ballotVote')
  // This vote is outside its time too, but the user has a ballot in it, so the results open.
  await tap('儿童乐园改造方案')
  await waitFor(() => page().getByText(/^149票/))
})

// In vote 1, the rows have one option too many, an option of vote 6, and no option at all.
test.each([
  ['4', ['41'], '当前不在投票时间范围内'],
  ['1', ['11', '12'], '最多选择1项'],
  ['1', ['61'], '请选择投票内容'],
  ['1', [], '请选择投票内容'],
])('in vote %s, the server refuses the choice %j', async (id, selectedResult, msg) => {
  await expect(submitBallotVote({ id, selectedResult })).rejects.toMatchObject({ msg: expect.stringMatching(refusalPattern(msg)) })
})
