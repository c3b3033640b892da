/*
 * Lists the pages of the health feature: each key is the path that opens a page, and each entry
 * names its screen and title. The screens are folders below this feature's `pages`, such as
 * `aed/AedList`.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * Links and tests open pages by these keys, so a changed key breaks them even if the screen stays
 * the same. `satisfies` checks the entries against `FeatureRoutes` but keeps the exact keys in the
 * type, which a plain type annotation could widen.
 */
export const health = {
  'pagesSixScenes/healthService/pages/index': { screen: 'HealthHome', title: '急救培训' },
  'pagesSixScenes/healthService/pages/training/list': { screen: 'training/TrainingList', title: '急救培训', customNavBar: true },
  'pagesSixScenes/healthService/pages/training/detail': { screen: 'training/TrainingDetail', title: '培训详情' },
  'pagesSixScenes/healthService/pages/training/signup-success': {
    screen: 'training/TrainingJoined', title: '报名结果', onlyFrom: 'app',
  },
  'pagesSixScenes/healthService/pages/training/my-registration': { screen: 'training/MyTrainings', title: '我的报名' },
  'pagesSixScenes/healthService/pages/knowledge/list': { screen: 'knowledge/KnowledgeList', title: '急救科普' },
  'pagesSixScenes/healthService/pages/knowledge/detail': { screen: 'knowledge/KnowledgeDetail', title: '科普详情' },
  'pagesSixScenes/healthService/pages/aed/list': { screen: 'aed/AedList', title: '附近AED' },
  'pagesSixScenes/healthService/pages/aed/detail': { screen: 'aed/AedDetail', title: 'AED详情' },
  'pagesSixScenes/healthService/pages/medical/hospital-list': { screen: 'hospitals/HospitalList', title: '医疗出诊信息' },
  'pagesSixScenes/healthService/pages/medical/schedule': { screen: 'hospitals/HospitalSchedule', title: '出诊排班' },
  'pagesSixScenes/healthService/pages/medical/doctor-detail': { screen: 'hospitals/DoctorDetail', title: '医生详情' },
  'pagesSub/healthdiet/healthdiet': { screen: 'diet/HealthyDiets', title: '健康膳食' },
  'pagesSub/healthdiet/detail/detail': { screen: 'diet/HealthyDiet', title: '健康膳食详情' },
} satisfies FeatureRoutes
