/*
 * Tests the pages for community groups through the app, against the sandbox. The tests tap and
 * type like a user, then check the page as well as the sandbox's own records of memberships,
 * topics and comments. Some also change these records directly, to play the part of a group's
 * owner or of a topic that disappears. The user signs in once and the records are shared, so a
 * test that counts them first notes how many there are.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { back, push, topPage } from '@/platform/pages'
import { communityGroupsOf, decideMembership } from '~/sandbox/features/neighbourhood/communityGroups'
import { dialogs, openApp, page, signIn, tap, type, uploadPicture } from '~/test/app'
import { delayAnswers, loseAnswers, sandbox } from '~/test/sandbox'

const folder = '/pagesneighborhood/interest-community'
const { groups, memberships, topics, comments } = communityGroupsOf(sandbox.world)
/**
 * Searches anew at each call, because joining and leaving change the records. The signed-in user
 * has the id '1', and undefined means that they have no membership in the group.
 */
const membershipIn = (group: string) => memberships.find(({ userId, groupId }) => userId === '1' && groupId === group)
const button = (name: string) => waitFor(() => page().getByRole<HTMLButtonElement>('button', { name }))
/**
 * Both clicks go to the same element with no wait in between. Looking the button up again for the
 * second click would give the page time to update, and the double tap would no longer be tested.
 */
const tapTwice = async (name: string) => {
  const target = await button(name)
  fireEvent.click(target)
  fireEvent.click(target)
}

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a user who wants to join a group waits for approval, can ask again after a refusal, and then post', async () => {
  const group = groups.find(({ id }) => id === '108')!
  const places = group.places
  group.places = group.others // the group is full, so it refuses the first request
  await openApp(`${folder}/detail?id=108`)
  // The first round asks while the group is full and ends in a refusal, so posting stays hidden.
  // The places are given back at the end of that round, so the second request, made with '重新申请',
  // is approved.
  for (const [ask, canPost] of [['加入社群', false], ['重新申请', true]] as const) {
    await tapTwice(ask)
    expect((await button('审核中')).disabled).toBe(true)
    expect(page().queryByText('发帖')).toBeNull()
    decideMembership(sandbox.world, membershipIn('108')!)
    // The decision was made directly in the sandbox, so the page is opened again to load it.
    await openApp(`${folder}/detail?id=108`)
    await button(canPost ? '退出社群' : '重新申请')
    expect(Boolean(page().queryByText('发帖'))).toBe(canPost)
    group.places = places
  }
  await tap('退出社群')
  await button('加入社群')
  expect([membershipIn('108'), page().queryByText('发帖')]).toEqual([undefined, null])
})

test('a member isn\'t offered to join again while the group\'s own record is still loading', async () => {
  // The group's record is held back until `letThrough` is called, so the check for the join button
  // is made while the page can't know it yet. The leave button afterwards proves that the user
  // really is a member.
  const letThrough = delayAnswers('/getGroupInfo/101')
  await openApp(`${folder}/index`)
  const { groupName } = groups.find(({ id }) => id === '101')!
  fireEvent.click(await waitFor(() => within(document.querySelector<HTMLElement>('.page.top .group-tiles')!).getByText(groupName)))
  await waitFor(() => page().getByText(/^社员/))
  expect(page().queryByText('加入社群')).toBeNull()
  letThrough()
  await button('退出社群')
})

test('a topic stays in the form if it is refused, is saved only once, and is shown as plain text', async () => {
  const before = topics.length
  await openApp(`${folder}/detail?id=101`)
  await tap('发帖')
  await tap('提交')
  await waitFor(() => page().getByText('请上传图片/视频'))
  page().getByText('请填写内容')
  await uploadPicture('shoe.png')
  await type('请填写描述', '加微信领跑鞋')
  await tap('提交')
  await waitFor(() => dialogs().getByText(/广告/))
  await waitFor(() => expect(page().getByDisplayValue('加微信领跑鞋')).toBeTruthy())

  // If the page inserted this as HTML, it would turn into an image, and the search for the literal
  // text would find nothing.
  const text = '<img src=x onerror="alert(1)"> 明早见'
  await type('请填写描述', text)
  // A lost answer and a double tap are two ways to save the same topic again. The number of topics
  // must still rise by exactly one.
  loseAnswers('/communityGroup', 1)
  await tapTwice('提交')
  await waitFor(() => page().getByText(text))
  expect([topics.length, topics[0].content, topPage()!.path]).toEqual([before + 1, text, 'pagesneighborhood/interest-community/detail'])
  await openApp(`${folder}/index`)
  await waitFor(() => page().getByText(text))
  // Opens the form for the same group once more: the saved text must not come back as a draft.
  await openApp(`${folder}/post?dataInfo=${encodeURIComponent(JSON.stringify({ id: '101', groupName: '晨跑团' }))}`)
  await waitFor(() => expect(page().getByPlaceholderText<HTMLTextAreaElement>('请填写描述').value).toBe(''))
})

test('the user sees the topics of all groups, of the groups that they have joined, or of one group, and can search in them', async () => {
  await openApp(`${folder}/index`)
  // Compares the groups of the topics on the page as a sorted set, so neither the order nor the
  // number of topics per group matters.
  const expectTopicsOf = async (...groups: string[]) => waitFor(() =>
    expect([...new Set([...document.querySelectorAll('.page.top .group')].map(({ textContent }) => textContent))].sort())
      .toEqual(groups.sort()))
  const choose = async (tab: string, group: string) => {
    await tap(tab, () => within(page().getByRole('tablist')))
    await tap(group, () => within(page().getByRole('dialog')))
  }
  const allGroups = ['晨跑团', '羽毛球搭子', '阳台种菜交流群', '江畔遛娃群', '摄影小组', '夜跑打卡群']
  await expectTopicsOf(...allGroups)
  await tap('我的社群')
  await waitFor(() => within(page().getByRole('dialog')).getByText('晨跑团'))
  // Closing the dialog by its overlay chooses nothing, so the topics of all groups must still be
  // there.
  fireEvent.click(document.querySelector('.page.top .van-overlay')!)
  await expectTopicsOf(...allGroups)

  await choose('我的社群', '晨跑团')
  await expectTopicsOf('晨跑团')
  // '全部社群' in this dialog stands for all groups that the user has joined, which leaves two. The
  // tab with the same name, tapped further down, brings back all six.
  await choose('晨跑团', '全部社群')
  await expectTopicsOf('晨跑团', '阳台种菜交流群')
  await type('请输入社群名称', '种菜')
  await expectTopicsOf('阳台种菜交流群')
  await tap('全部社群', () => within(page().getByRole('tablist')))
  await type('请输入社群名称', '')
  await expectTopicsOf(...allGroups)
})

test('only members can comment, a refused comment stays in the field, and two quick taps like a topic once', async () => {
  const other = topics.find(({ groupId }) => groupId === '102')!
  await openApp(`${folder}/topic?id=${other.id}`)
  await waitFor(() => expect(page().getByPlaceholderText<HTMLTextAreaElement>('请先加入社群').disabled).toBe(true))
  await tapTwice('点赞')
  const like = () => page().getByRole('button', { name: '点赞' })
  await waitFor(() => expect(like().getAttribute('aria-pressed')).toBe('true'))
  fireEvent.click(like())
  await tap('去加入')
  await waitFor(() => page().getByText(/^社员：/))
  expect(other.likes.has('1')).toBe(true) // the taps right after the first one haven't removed the like

  // This topic is in a group that the user belongs to and was written by someone else, so
  // commenting is possible here.
  const topic = topics.find(({ userId, groupId }) => groupId === '101' && userId === '2')!
  const before = comments.length
  await openApp(`${folder}/topic?id=${topic.id}`)
  await type('请输入您要评论的内容', '电话 86660110')
  await tapTwice('提交')
  await waitFor(() => dialogs().getByText(/广告/))
  await type('请输入您要评论的内容', '我也来')
  // The same double risk as for topics, a lost answer and two taps, yet only one comment may be
  // added.
  loseAnswers('/comment', 1)
  await tapTwice('提交')
  await dialogs().findByText('提交成功')
  await waitFor(() => page().getByText('我也来'))
  expect(comments.length).toBe(before + 1)
  expect(page().getByPlaceholderText<HTMLTextAreaElement>('请输入您要评论的内容').value).toBe('')

  await openApp(`${folder}/myList`)
  await tap('我的评论')
  await tap('我也来')
  await waitFor(() => expect(topPage()!.query.id).toBe(topic.id))
})

test('a typed comment is still there after its topic was missing for a while', async () => {
  const topic = topics.find(({ userId, groupId }) => groupId === '101' && userId === '2')!
  await openApp(`${folder}/topic?id=${topic.id}`)
  await type('请输入您要评论的内容', '明天还跑吗')
  // The topic's index is noted so that it can go back to the same place after it was taken out of
  // the shared array.
  const place = topics.indexOf(topic)
  topics.splice(place, 1)
  // Leaving the page and coming back makes it load the topic again. That is how it finds out that
  // the topic is gone, and later that it is back.
  const visitOtherPage = async () => push('/pagesSub/mime/about').then(() => back())
  await visitOtherPage()
  await page().findByText('帖子已删除')
  topics.splice(place, 0, topic)
  await visitOtherPage()
  await waitFor(() => expect(page().getByPlaceholderText<HTMLTextAreaElement>('请输入您要评论的内容').value).toBe('明天还跑吗'))
})
