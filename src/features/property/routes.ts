/*
 * Maps the paths of the property pages to their screens and titles; only the parcel records also
 * set `customNavBar`. A path doesn't tell its screen: `person-skill/index` opens the list of
 * skills, while `person-skill/person-skill` opens the form for one. `satisfies` checks the entries
 * and keeps the listed paths in the type.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const property = {
  'pagesProperty/vacant-rooms/vacant-rooms': { screen: 'vacantHomes/VacantHomes', title: '空房代管' },
  'pagesProperty/public-resources/public-resources': { screen: 'income/PublicIncome', title: '公共资源收益' },
  'pagesProperty/public-resources/detail': { screen: 'income/YearIncome', title: '年度收益详情' },
  'pagesProperty/public-resources/item-detail': { screen: 'income/ItemIncome', title: '收益详情' },
  'pagesProperty/person-skill/person-skill': { screen: 'skills/SkillPage', title: '个人技能填报' },
  'pagesProperty/service-hotline/service-hotline': { screen: 'ServiceHotline', title: '服务电话' },
  'pagesProperty/vacant-rooms/form': { screen: 'vacantHomes/VacantHomeForm', title: '代管申请' },
  'pagesProperty/person-skill/index': { screen: 'skills/MySkills', title: '个人技能' },
  'pagesProperty/community-select/community-select': { screen: 'CommunityPick', title: '小区选择' },
  'pagespropertyServices/collection-behalf-record/collection-behalf-record': { screen: 'ParcelRecords', title: '代收记录', customNavBar: true },
  'pagesCommon/index/index': { screen: 'PublicResources', title: '公共资源' },
} satisfies FeatureRoutes
