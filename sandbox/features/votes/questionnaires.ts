/*
 * Lists questionnaires for the app and serves the web page on which each one is answered. The link
 * in a list entry carries the id that the page handler reads back from the path. Answers are kept
 * per world, by questionnaire and then by phone, and decide whether a visitor sees the form or the
 * thanks.
 */
import type { Questionnaire } from '../../../src/features/votes/api/questionnaire.ts'
import { photoOf } from '../../ground/pictures.ts'
import { pageOf, readBody, type Sandbox } from '../../http.ts'
import { headerCard, sendPage } from '../../sites/webPage.ts'
import { perWorld } from '../../world.ts'

/**
 * An entry without the last value counts as enabled, because the list below fills in `Y`.
 */
const texts: [title: string, description: string, icon: string, choices: string[], enabled?: string][] = [
  ['小区停车位优化意见征集', '说说您最大的停车烦恼', 'car-profile', ['晚上回来没有车位', '车位太窄', '充电车位不够', '没有烦恼']],
  ['儿童游乐区改造方案投票', '三个方案，选出您最喜欢的', 'pinwheel', ['森林树屋', '沙池和滑梯', '攀爬乐园']],
  ['年度物业服务满意度调查', '您的评价会影响明年的服务标准', '', ['非常满意', '比较满意', '一般', '需要改进']],
  ['国庆联欢节目征集', '已经结束', '', [], 'N'],
]

type StoredQuestionnaire = Questionnaire & { choices: string[], enabled: string }

export const questionnairesOf = perWorld(() => ({
  list: texts.map(([title, description, icon, choices, enabled = 'Y'], index): StoredQuestionnaire => ({
    id: String(index + 1), title, description, choices, enabled, coverImageUrl: icon && photoOf(icon),
    jumpUrl: `sandbox:/questionnaires/${index + 1}?from=app&theme=orange#form`,
  })),
  answers: new Map<string, Map<string, string>>(),
}))

/**
 * The form has no `action`, so the browser posts to the address it is on and the same handler
 * receives the answer.
 */
const formOf = (choices: string[]) => `<form id="form" class="card" method="post">
  ${choices.map(choice => `<label style="display: block; padding: 10px 0">
    <input type="radio" name="choice" value="${choice}" required> ${choice}</label>`).join('')}
  <button style="width: 100%; margin-top: 12px; padding: 12px; border: 0; border-radius: 24px; background: #ff8705; color: #fff;
    font: inherit">提交</button></form>`

export function questionnaires({ world, get, site }: Sandbox) {
  const { list, answers } = questionnairesOf(world)

  // Both communities get the same list. Without `enabled` in the query the ended questionnaire is
  // included too.
  get('/app/communityQuestionnaire/list', ({ query }) =>
    pageOf(list.filter(({ enabled }) =>
      ['101', '102'].includes(query.communityId) && (!query.enabled || enabled === query.enabled)), query))

  site('/questionnaires/', async (request, response, { pathname }) => {
    // For `/questionnaires/2` the split gives an empty string, `questionnaires` and `2`, so the id
    // is at index 2. An unknown id and a disabled questionnaire get the same closing page.
    const questionnaire = list.find(({ id, enabled }) => id === pathname.split('/')[2] && enabled === 'Y')
    if (!questionnaire) return sendPage(response, '问卷已结束', headerCard('问卷已结束', '感谢您的关注'))
    const id = String(questionnaire.id)
    // The map is stored before the body is awaited. Otherwise two first visitors at the same time
    // could each make their own map, and one answer would be lost.
    const given = answers.get(id) ?? new Map<string, string>()
    answers.set(id, given)
    // The sandbox gives each browser a cookie with a name for the phone.
    const phone = /phone=(\w+)/.exec(request.headers.cookie ?? '')![1]
    const { choice } = request.method === 'POST' ? await readBody(request) as { choice?: string } : {}
    // The first answer stands: a second post from the same phone changes nothing. A choice that
    // isn't in the questionnaire is ignored, and the form comes up again.
    if (choice && questionnaire.choices.includes(choice) && !given.has(phone)) given.set(phone, choice)
    const thanks = `<section class="card">已收到，谢谢您的意见。<br><small>您的选择：${given.get(phone)}。每人计一次，已有 ${given.size} 人参与。</small></section>`
    const { title, description = '', choices } = questionnaire
    sendPage(response, title, headerCard(title, description) + (given.has(phone) ? thanks : formOf(choices)))
  })
}
