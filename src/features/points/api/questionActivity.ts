/** The questions that a community asks its people each day. */
import { path, request, requestList, requestPage, type PageRequest } from '@/api/request'

export interface QuestionOption {
  /** "A", "B" and so on. */
  optionCode: string
  optionContent: string
  /** "1" for a right one; only the hint tells. */
  isCorrect?: string
}

export interface ActivityQuestion {
  id: string
  /** Under it the question is answered and its hint is found. */
  questionBankId: string
  /** On an answered one, its `questionBankId`. */
  questionId?: string
  /** "2": several options may be right. */
  questionType?: string
  questionContent: string
  questionOptionList?: QuestionOption[]
  /** Option codes one after another. */
  userAnswer?: string
  correctAnswer?: string
}

export interface QuestionActivity {
  id: string
  dayQuestionNumber?: number
  dayMaxIntegral?: number
  todayScore?: number
  /** Whether the user has answered today. */
  answered?: boolean
  userAnswers?: ActivityQuestion[]
  randomQuestions?: ActivityQuestion[]
}

const base = '/app/integerQuestionActivity'

export const listQuestionActivities = (params: Partial<PageRequest> & { communityId: string, id?: string, enabled?: 'Y' }) =>
  requestPage<QuestionActivity>({ url: `${base}/list`, params })

export const listQuestionOptions = (questionBankId: string) =>
  requestList<QuestionOption>({ url: path`/app/integerQuestionActivity/${questionBankId}/questionOptionList` })

export const submitAnswers = (data: { activityId: string, questionDetails: { questionId: string, userAnswer: string }[] }) =>
  request({ url: `${base}/submitAnswer`, method: 'post', data })
