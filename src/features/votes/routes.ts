/*
 * Connects the paths of the rating, ranking, voting and questionnaire pages with their screens and
 * titles; the keys have no leading slash.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const votes = {
  'pagesProperty/propertyRate/scoring': { screen: 'rating/PropertyScoring', title: '物业打分', customNavBar: true },
  'pagesProperty/propertyRate/rank': { screen: 'rating/PropertyRanking', title: '物业排名' },
  'pagesProperty/ballotVote/ballotVote': { screen: 'VoteList', title: '表决投票' },
  'pagesProperty/ballotVote/detail': { screen: 'VoteDetail', title: '表决投票' },
  'pagesProperty/questionnaire/questionnaire': { screen: 'QuestionnaireList', title: '问卷调查' },
} satisfies FeatureRoutes
