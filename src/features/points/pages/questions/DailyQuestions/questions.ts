import type { ActivityQuestion, QuestionActivity } from '@/features/points/api/questionActivity'

export interface DayQuestion extends ActivityQuestion {
  /** Answered and counted; its result can be shown. */
  isDone: boolean
}

export const isMultiple = ({ questionType }: ActivityQuestion) => questionType === '2'

/** The day's questions: those already answered first, then as many of the drawn ones as the day has room for. */
export function questionsOf({ userAnswers, randomQuestions, dayQuestionNumber }: Partial<QuestionActivity>): DayQuestion[] {
  const done = (userAnswers ?? []).map(({ questionId, ...question }) =>
    ({ ...question, questionBankId: questionId || question.questionBankId, isDone: true }))
  const open = (randomQuestions ?? [])
    .filter(({ questionBankId }) => done.every(question => question.questionBankId !== questionBankId))
    .map(question => ({ ...question, isDone: false }))
  return [...done, ...open].slice(0, Number(dayQuestionNumber) || 0)
}

/** How an answered question's option turned out; nothing for one that was neither right nor chosen. */
export function resultOf({ userAnswer = '', correctAnswer = '' }: ActivityQuestion, code: string) {
  if (correctAnswer.includes(code)) return userAnswer.includes(code) ? 'right' : 'missed'
  return userAnswer.includes(code) ? 'wrong' : undefined
}
