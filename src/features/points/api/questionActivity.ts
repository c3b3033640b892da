import { path, request, requestList, requestPage, type PageRequest } from '@/api/request'

export interface QuestionOption {
  /** "A", "B" and so on. */
  optionCode: string
  optionContent: string
  /** "1" if the option is right. The server sends this only when the user asks for a hint. */
  isCorrect?: string
}

/** Any other `questionType` means that only one option is right. */
export const multipleChoice = '2'

export interface ActivityQuestion {
  id: string
  questionBankId: string
  questionId?: string
  questionType?: string
  questionContent: string
  questionOptionList?: QuestionOption[]
  /** The codes of the chosen options, such as "AC". */
  userAnswer?: string
  correctAnswer?: string
}

export interface QuestionActivity {
  id: string
  dayQuestionNumber?: number
  dayMaxIntegral?: number
  todayScore?: number
  /** Whether the user has answered a question today. */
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
