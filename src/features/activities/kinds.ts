/*
 * Describes two kinds of activity as data, so that the same screens can serve both. Each kind
 * brings its activity type, the paths of its pages and a few switches for the display.
 */
import type { PagePath } from '@/platform/pages'
import { activityTypes, type ActivityType } from './api/communityActivity'

export interface ActivityKind {
  activityType: ActivityType
  list: PagePath
  detail: string
  /** `ofCommunity` limits the list to the current community. */
  ownSignups: { page: string, text: string, ofCommunity?: boolean }
  wide?: boolean
  allSteps?: boolean
}

const gatherings: ActivityKind = {
  activityType: activityTypes.theme,
  list: '/pagesneighborhood/neighborhoodActivity/list',
  detail: '/pagesneighborhood/neighborhoodActivity/detail',
  ownSignups: { page: '/pagesneighborhood/neighborhoodActivity/myList', text: '我的预约' },
  wide: true,
  allSteps: true,
}

const volunteering: ActivityKind = {
  activityType: activityTypes.volunteer,
  list: '/pagesneighborhood/volunteer/list',
  detail: '/pagesneighborhood/volunteer/detail',
  ownSignups: { page: '/pagesneighborhood/volunteer/record', text: '我的报名', ofCommunity: true },
}

/**
 * The routes pass these keys to the screens as `kindName`, so a renamed key must change there too.
 */
export const activityKinds = { gatherings, volunteering }
