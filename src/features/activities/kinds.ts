import type { PagePath } from '@/platform/pages'
import { activityTypes, type ActivityType } from './api/communityActivity'

/** A kind of neighbours' activities, with its pages. */
export interface ActivityKind {
  activityType: ActivityType
  list: PagePath
  detail: string
  /** The page with the user's own sign-ups. `ofCommunity` limits the list to the current community. */
  ownSignups: { page: string, text: string, ofCommunity?: boolean }
  /** In the list, the cards have a large picture. */
  wide?: boolean
  /** If two steps are possible at once, the activity's page shows both. */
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

export const activityKinds = { gatherings, volunteering }
