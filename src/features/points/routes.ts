/*
 * Maps the paths of the points pages to their screens and titles; `satisfies` checks the table
 * against `FeatureRoutes`, while the type of `points` still knows each path that is listed here.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const points = {
  'pagesneighborhood/points/index': { screen: 'PointsHome', title: '积分' },
  'pagesneighborhood/points/signIn': { screen: 'SignInPage', title: '签到打卡' },
  'pagesneighborhood/points/questActive': { screen: 'questions/QuestionActivities', title: '问答' },
  'pagesneighborhood/points/question': { screen: 'questions/DailyQuestions', title: '积分问答' },
  'pagesneighborhood/points/details': { screen: 'PointsRecords', title: '积分明细' },
  'pagesneighborhood/points/qaPages': { screen: 'questions/QuestionPages', title: '积分问答' },
  'pagesSub/points/review/review': { screen: 'VoucherCheck', title: '积分商品核销' },
} satisfies FeatureRoutes
