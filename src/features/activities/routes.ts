/*
 * Lists the pages of all activities with their screens and titles. The paths under
 * `pagesneighborhood` come in pairs: list, detail and own sign-ups exist once for gatherings and
 * once for volunteering, and both share a screen that learns its kind from `kindName`. The paths
 * under `pagesProperty` have a screen each and need no props.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * The values of `kindName` are keys of `activityKinds`, whose entries hold these same paths with a
 * leading slash. A changed path must be changed in both places, and the unusual spelling of some
 * folders is part of the path.
 */
export const activities = {
  'pagesneighborhood/neighborhoodActivity/list': { screen: 'neighbours/ActivityList', props: { kindName: 'gatherings' }, title: '社区活动' },
  'pagesneighborhood/volunteer/list': { screen: 'neighbours/ActivityList', props: { kindName: 'volunteering' }, title: '志愿者活动' },
  'pagesneighborhood/volunteer/detail': { screen: 'neighbours/ActivityDetail', props: { kindName: 'volunteering' }, title: '志愿者活动详情' },
  'pagesneighborhood/volunteer/record': { screen: 'neighbours/OwnSignups', props: { kindName: 'volunteering' }, title: '我的志愿服务' },
  'pagesneighborhood/neighborhoodActivity/myList': { screen: 'neighbours/OwnSignups', props: { kindName: 'gatherings' }, title: '我的活动' },
  'pagesneighborhood/neighborhoodActivity/detail': {
    screen: 'neighbours/ActivityDetail', props: { kindName: 'gatherings' }, title: '活动详情',
  },
  'pagesProperty/cummunity-activity/cummunity-activity': { screen: 'ThemeActivities', title: '主题交流', customNavBar: true },
  'pagesProperty/cummunity-activity/activityDetail': { screen: 'ThemeActivity', title: '主题交流详情', customNavBar: true },
  'pagesProperty/cummunity-activity/feedbackList': { screen: 'feedback/ActivityFeedbacks', title: '我的反馈列表' },
  'pagesProperty/cummunity-activity/feedback': { screen: 'feedback/ActivityFeedback', title: '填写反馈' },
  'pagesProperty/cummunity-activity/feedbackDetail': { screen: 'feedback/ActivityFeedbackDetail', title: '反馈详情', customNavBar: true },
  'pagesProperty/cummunity-activity/activityRecord': { screen: 'MyThemeActivities', title: '我的预约' },
  'pagesProperty/volunteer/list': { screen: 'volunteers/VolunteerServices', title: '服务需求及报名' },
  'pagesProperty/volunteer/detail': { screen: 'volunteers/VolunteerService', title: '服务需求及报名活动详情' },
  'pagesProperty/volunteer/record': { screen: 'volunteers/MyVolunteerServices', title: '我的志愿服务' },
} satisfies FeatureRoutes
