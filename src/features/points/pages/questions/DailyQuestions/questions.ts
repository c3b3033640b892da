import type { ActivityQuestion, QuestionActivity } from '@/features/points/api/questionActivity'

export interface DayQuestion extends ActivityQuestion {
  /** Whether the answer has been sent. */
  isDone: boolean
}

export const isMultiple = ({ questionType }: ActivityQuestion) => questionType === '2'

/** Returns the questions of the day: first the answered ones, then new ones until `dayQuestionNumber` is reached. */
export function questionsOf({ userAnswers, randomQuestions, dayQuestionNumber }: Partial<QuestionActivity>): DayQuestion[] {
  const done = (userAnswers ?? []).map(({ questionId, ...question }) =>
    ({ ...question, questionBankId: questionId || question.questionBankId, isDone: true }))
  const unanswered = (randomQuestions ?? [])
    .filter(({ questionBankId }) => done.every(question => question.questionBankId !== questionBankId))
    .map(question => ({ ...question, isDone: false }))
  return [...done, ...unanswered].slice(0, Number(dayQuestionNumber) || 0)
}

/** Returns how the page marks an option of an answered question, or undefined if the option is neither right nor chosen. */
export function resultOf({ userAnswer = '', correctAnswer = '' }: ActivityQuestion, code: string) {
  if (correctAnswer.includes(code)) return userAnswer.includes(code) ? 'right' : 'missed'
  return userAnswer.includes(code) ? 'wrong' : undefined
}
