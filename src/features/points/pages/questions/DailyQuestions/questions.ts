import type { ActivityQuestion, QuestionActivity } from '@/features/points/api/questionActivity'

export interface DayQuestion extends ActivityQuestion {
  /** The answer has been sent and can't change any more. The page shows the result. */
  isDone: boolean
}

export const isMultiple = ({ questionType }: ActivityQuestion) => questionType === '2'

/** The day's questions: first the answered ones, then drawn ones until the day has enough. */
export function questionsOf({ userAnswers, randomQuestions, dayQuestionNumber }: Partial<QuestionActivity>): DayQuestion[] {
  const done = (userAnswers ?? []).map(({ questionId, ...question }) =>
    ({ ...question, questionBankId: questionId || question.questionBankId, isDone: true }))
  const unanswered = (randomQuestions ?? [])
    .filter(({ questionBankId }) => done.every(question => question.questionBankId !== questionBankId))
    .map(question => ({ ...question, isDone: false }))
  return [...done, ...unanswered].slice(0, Number(dayQuestionNumber) || 0)
}

/** The result of one option of an answered question. Returns nothing if it was neither right nor chosen. */
export function resultOf({ userAnswer = '', correctAnswer = '' }: ActivityQuestion, code: string) {
  if (correctAnswer.includes(code)) return userAnswer.includes(code) ? 'right' : 'missed'
  return userAnswer.includes(code) ? 'wrong' : undefined
}
