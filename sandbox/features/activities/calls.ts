import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const
const signup = { realName: 'text', phone: 'text', registrationCount: 'number', activityId: 'id' } as const

export const calls: Calls = {
  'GET /app/communityActivity/queryCommunityActivityList': {
    query: { ...page, activityType: 'number', communityId: 'id', activityName: 'text' },
  },
  'GET /app/communityActivity/queryCommunityActivitySignupList': { query: { ...page, activityType: 'number' } },
  'GET /app/communityActivity/deleteSignup': { query: { id: 'id' } },
  'GET /app/communityActivity/:id': {},
  'POST /app/communityActivity/saveSignup': { body: signup },
  'POST /app/communityActivity/scanSignUp': { body: { signupId: 'id', signUpCount: 'number' } },

  'GET /app/neighborhoodActivity/queryNeighborhoodActivityList': { query: { ...page, activityType: 'number', neighborhoodId: 'id' } },
  'GET /app/neighborhoodActivity/queryCommunityActivitySignupList': { query: { ...page, activityType: 'number', neighborhoodId: 'id' } },
  'GET /app/neighborhoodActivity/:id': {},
  'POST /app/neighborhoodActivity/saveSignup': { body: signup },
  'POST /app/neighborhoodActivity/updateSignup': {
    body: { signUpLongitude: 'number', signUpLatitude: 'number', signUpPhoto: 'text', signUpCount: 'number', activityId: 'id' },
  },

  'GET /app/activityFeedback/myFeedback': { query: { ...page, activityId: 'id' } },
  'GET /app/activityFeedback/:id': {},
  'POST /app/activityFeedback/submit': { body: { activityId: 'id', content: 'text', mediaFile: 'text' } },
}
