/** The questions that a community asks its people each day. */
import { path, request, requestList, requestPage, type PageRequest } from '@/api/request'

export interface QuestionOption {
  /** "A", "B" and so on. */
  optionCode: string
  optionContent: string
  /** "1" for a right one. Only the hint tells it. */
  isCorrect?: string
}

export interface ActivityQuestion {
  id: string
  /** The question's number, by which it is answered and its hint is found. */
  questionBankId: string
  /** An answered question has its `questionBankId` here. */
  questionId?: string
  /** "2": several options may be right. */
  questionType?: string
  questionContent: string
  questionOptionList?: QuestionOption[]
  /** The codes of the options one after another: "AC". */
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
