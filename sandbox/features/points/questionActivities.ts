/*
 * Runs a daily quiz for each community that has one. The date picks five questions from a fixed
 * bank, and a user's answers are stored by question under a key for that user, community and day.
 * Scores are not stored but worked out from these answers, while the points are credited once, at
 * submission. A question can be answered once a day, so all checks on a submission run before
 * anything is written.
 */
import type { ActivityQuestion, QuestionActivity, QuestionOption } from '../../../src/features/points/api/questionActivity.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type User } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { addPoints } from './points.ts'

/**
 * `right` lists the letters of all correct options in alphabetical order, because it is compared
 * with the sorted answer. The letters refer to positions: "AC" means the first and third option.
 */
type Question = [content: string, right: string, ...options: string[]]

/**
 * Stored answers and question ids refer to positions in this list, so reordering it gives them
 * another meaning.
 */
const bank: Question[] = [
  ['喝完的牛奶盒应投入哪个垃圾桶？', 'A', '可回收物', '厨余垃圾', '有害垃圾', '其他垃圾'],
  ['发现楼道堆放杂物堵住消防通道，应该怎么做？', 'AC', '联系物业清理', '当作没看见', '拨打 96119 举报', '把自家杂物也放过去'],
  ['电动自行车应在哪里充电？', 'B', '自家客厅', '小区集中充电桩', '楼梯间', '飞线从窗口接出'],
  ['家中发现燃气泄漏，哪些做法是对的？', 'ABD', '关闭总阀', '开窗通风', '打开排风扇', '到室外打电话报修'],
  ['过期药品属于哪一类垃圾？', 'C', '可回收物', '厨余垃圾', '有害垃圾', '其他垃圾'],
  ['高空抛物致人损害，由谁承担责任？', 'A', '抛物的侵权人', '被砸的路人', '保洁员', '没有人'],
  ['火警电话是多少？', 'D', '110', '120', '122', '119'],
  ['遛狗时应该做到哪些？', 'ABC', '牵好狗绳', '清理粪便', '避让老人和孩子', '让狗自由奔跑'],
  ['下列哪种做法最节水？', 'B', '长流水洗菜', '淘米水浇花', '水龙头不拧紧', '每天洗车'],
  ['业主大会的决定由谁作出？', 'C', '物业公司', '居委会', '业主共同', '开发商'],
]

const questionsPerDay = 5
const pointsPerQuestion = 3
const letterOf = (index: number) => 'ABCDEF'[index]
/**
 * Makes the order in which options were ticked irrelevant: "CA" becomes "AC".
 */
const sorted = (letters: unknown) => [...String(letters)].toSorted().join('')
const optionsOf = ([, , ...options]: Question) =>
  options.map((optionContent, index): QuestionOption => ({ optionCode: letterOf(index), optionContent }))

/** The outer key consists of the user, the community and the day. The inner key is the question's index in `bank`. */
const answersOf = perWorld(() => new Map<string, Map<number, string>>())
const communitiesWithQuestions = ['101', '102']

export function questionActivities({ world, get, post }: Sandbox) {
  const today = () => inHours(0).slice(0, 10)
  function answersToday({ userId }: User, communityId: string) {
    const key = `${userId}/${communityId}/${today()}`
    // The map is created on first access and returned as is, so what the submit route writes to it
    // is seen by later reads.
    if (!answersOf(world).has(key)) answersOf(world).set(key, new Map())
    return answersOf(world).get(key)!
  }
  function questionsOfToday() {
    // A date without a time is parsed as UTC midnight, so the division gives a whole number of
    // days. On day 20000 the indexes are 0, 3, 6, 9 and 2. The step of 3 gives five different
    // questions for a bank of 10, but with a bank of 12 the fifth would repeat the first.
    const day = Date.parse(today()) / (24 * 3600_000)
    return Array.from({ length: questionsPerDay }, (_, index) => (day + index * 3) % bank.length)
  }

  // Leaves out the correct letters, as this is also sent for questions not yet answered. A
  // question with more than one correct letter gets type "2".
  const describe = (index: number): ActivityQuestion => ({
    id: `d${index}`, questionBankId: String(index), questionContent: bank[index][0], questionType: bank[index][1].length > 1 ? '2' : '1',
    questionOptionList: optionsOf(bank[index]),
  })
  // The whole set of letters has to match, so answering "A" where "AC" is right earns nothing.
  const isRight = ([index, answer]: [number, string]) => bank[index][1] === answer

  function describeActivity(user: User, communityId: string): QuestionActivity {
    // Three right answers give a `todayScore` of 9 out of a possible 15. Correct answers are
    // revealed only for questions that the user has already answered.
    const answers = [...answersToday(user, communityId)]
    return {
      id: `q${communityId}`, dayQuestionNumber: questionsPerDay, dayMaxIntegral: questionsPerDay * pointsPerQuestion,
      answered: answers.length > 0,
      todayScore: answers.filter(isRight).length * pointsPerQuestion, randomQuestions: questionsOfToday().map(describe),
      userAnswers: answers.map(([index, userAnswer]) =>
        ({ ...describe(index), questionId: String(index), userAnswer, correctAnswer: bank[index][1] })),
    }
  }

  const base = '/app/integerQuestionActivity'
  get(`${base}/list`, ({ user, query }) => {
    const activities = communitiesWithQuestions.filter(id => id === query.communityId).map(id => describeActivity(user, id))
    return pageOf(activities.filter(({ id }) => !query.id || id === query.id), query)
  })
  get(`${base}/:id/questionOptionList`, ({ params: { id } }) => {
    // Here `id` is the index of a question, not the id of an activity. Text that is not a number
    // finds nothing and is refused.
    const question = bank[Number(id)]
    if (!question) throw new Refusal('题目不存在')
    return optionsOf(question).map(option => ({ ...option, isCorrect: question[1].includes(option.optionCode) ? '1' : '0' }))
  })
  post(`${base}/submitAnswer`, ({ user, body }) => {
    const communityId = communitiesWithQuestions.find(id => `q${id}` === body.activityId)
    if (!communityId) throw new Refusal('答题活动不存在')
    const answers = answersToday(user, communityId)
    const sent = (body.questionDetails as { questionId: string, userAnswer: string }[])
      .map(({ questionId, userAnswer }): [number, string] => [Number(questionId), sorted(userAnswer)])
    // One question that was already answered refuses the whole submission, which keeps points from
    // being credited twice. Sending only some of the five is accepted, and the others can follow
    // later that day.
    if (sent.some(([index]) => answers.has(index))) throw new Refusal('题目已作答')
    if (sent.some(([index, answer]) => !questionsOfToday().includes(index) || !answer)) throw new Refusal('请先回答题目')
    sent.forEach(([index, answer]) => answers.set(index, answer))
    // `new Map` counts a question only once, even if the app has sent it twice.
    addPoints(world, { userId: user.userId, communityId }, [...new Map(sent)].filter(isRight).length * pointsPerQuestion, '每日问答')
  })
}
