/*
 * Serves a chat page that answers one question at a time from the fixed answers, and a simple app
 * store page. No conversation is kept: the form sends the question and the authorization back in
 * the address, and each request is checked again.
 */
import type { Sandbox } from '../http.ts'
import { settings } from '../settings.ts'
import { findFixedAnswer } from './assistant/answers.ts'
import { addResidentMenus } from '../ground/mine.ts'
import { errorCard, escapeHtml, headerCard, sendPage } from './webPage.ts'

export function knowledgeChat({ world, site }: Sandbox) {
  addResidentMenus(world, '更多服务', [['边问边办', 'book-open', '/pagesSub/aiChatbot/aiChatbot']])

  site('/chat/', (_request, response, { pathname, searchParams }) => {
    const authorization = searchParams.get('Authorization') ?? ''
    const user = world.userOfToken(authorization.replace(/^Bearer/, ''))
    // Both must fit: the token in the path belongs to the service, the one in the query to the
    // user.
    if (pathname !== `/chat/${settings.VITE_KNOWLEDGE_TOKEN}` || !user) {
      return sendPage(response, '边问边办', errorCard('访问凭证无效，请从 Welmo 重新进入'), 403)
    }
    const question = searchParams.get('question') ?? ''
    const found = findFixedAnswer(question) ?? '知识库里还没有这个问题的答案。'
    // Without a question this stays empty, so the first visit shows no answer card.
    const answered = question && `<section class="card"><strong>${escapeHtml(question)}</strong><br>${escapeHtml(found)}</section>`
    // Sending the form replaces the whole query, so the authorization travels along in a hidden
    // field. Without it the next question would be rejected.
    sendPage(response, '边问边办', `${headerCard(`${user.nickName}，您好`, '政策、办事指南，问一句就知道')}${answered}
      <style>input, button { padding: 10px 14px; border: 1px solid #eceef3; border-radius: 20px; font: inherit }
      form.card { display: flex; gap: 10px } input { flex: 1; min-width: 0 } button { border: 0; background: #ff8705; color: #fff }</style>
      <form class="card"><input type="hidden" name="Authorization" value="${escapeHtml(authorization)}">
      <input name="question" placeholder="垃圾怎么分类？" required><button>提问</button></form>`)
  })

  site('/app-store/', (_request, response) => {
    const text = '<section class="card">在应用商店里安装后，就能继续聊。</section>'
    sendPage(response, 'Corvi', headerCard('Corvi', '生活服务，一个应用就够') + text)
  })
}
