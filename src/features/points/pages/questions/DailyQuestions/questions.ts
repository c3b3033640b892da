/*
 * Builds the day's list of questions from the server's activity and rates each option of an
 * answered one. Answered questions come first, so the user goes on with what is left.
 */
import { multipleChoice, type ActivityQuestion, type QuestionActivity } from '@/features/points/api/questionActivity'

export interface DayQuestion extends ActivityQuestion {
  isDone: boolean
}

export const isMultiple = ({ questionType }: ActivityQuestion) => questionType === multipleChoice

export function questionsOf({ userAnswers, randomQuestions, dayQuestionNumber }: Partial<QuestionActivity>): DayQuestion[] {
  // Moves `questionId` into `questionBankId` if present, so that the filter below can drop drawn
  // questions that are already answered.
  const done = (userAnswers ?? []).map(({ questionId, ...question }) =>
    ({ ...question, questionBankId: questionId || question.questionBankId, isDone: true }))
  const unanswered = (randomQuestions ?? [])
    .filter(({ questionBankId }) => done.every(question => question.questionBankId !== questionBankId))
    .map(question => ({ ...question, isDone: false }))
  // A missing or invalid daily number gives an empty list.
  return [...done, ...unanswered].slice(0, Number(dayQuestionNumber) || 0)
}

/**
 * With the correct answer "AC" and the user's "AB", A is right, C is missed, B is wrong and D has
 * no result.
 */
export function resultOf({ userAnswer = '', correctAnswer = '' }: ActivityQuestion, code: string) {
  if (correctAnswer.includes(code)) return userAnswer.includes(code) ? 'right' : 'missed'
  return userAnswer.includes(code) ? 'wrong' : undefined
}
