/*
 * Declares the requests of the activity features, keyed by HTTP method and path, with the typed
 * fields of the query or body and the names of the fields in the answer. An answer is one string
 * of names separated by spaces or line breaks. The community and neighbourhood groups mirror each
 * other, but check-in differs: staff send `scanSignUp` with a sign-up's id, while a resident sends
 * `updateSignup` with a position and a photo.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Both `saveSignup` calls share this body. `as const` keeps literal types such as 'text', which
 * would otherwise widen to `string`.
 */
const signup = { realName: 'text', phone: 'text', registrationCount: 'number', activityId: 'id' } as const

/**
 * The neighbourhood list answers with exactly these names and the community list appends
 * `isOnline`, so a name added here shows up in both.
 */
const card = 'id activityName activityDescription coverImageUrl registrationStartTime registrationEndTime startTime endTime score'

/**
 * `deleteSignup` is a GET although its handler removes the sign-up and frees the places. A field
 * that a handler starts to read or return needs its name here too, to keep the declaration in
 * step.
 */
export const calls: Calls = {
  'GET /app/communityActivity/queryCommunityActivityList': {
    query: { ...pageFields, activityType: 'number', communityId: 'id', activityName: 'text' },
    answer: `${card} isOnline`,
  },
  'GET /app/communityActivity/queryCommunityActivitySignupList': {
    query: { ...pageFields, activityType: 'number' },
    answer: 'id activityId activityName createTime score',
  },
  'GET /app/communityActivity/deleteSignup': { query: { id: 'id' } },
  'GET /app/communityActivity/:id': {
    answer: `id activityName activityDescription coverImageUrl carouselImageUrls registrationStartTime registrationEndTime startTime
      endTime score signUpStatus locationAddress personLimit registrationCount activityDetails isOnline featureScore signupId
      absentDeductScore skillCategoryId skillCategoryName skillCategoryHourIntegral`,
  },
  'POST /app/communityActivity/saveSignup': { body: signup },
  'POST /app/communityActivity/scanSignUp': { body: { signupId: 'id', signUpCount: 'number' } },

  'GET /app/neighborhoodActivity/queryNeighborhoodActivityList': {
    query: { ...pageFields, activityType: 'number', neighborhoodId: 'id' },
    answer: card,
  },
  'GET /app/neighborhoodActivity/queryCommunityActivitySignupList': {
    query: { ...pageFields, activityType: 'number', neighborhoodId: 'id' },
    answer: 'id activityId activityName createTime',
  },
  'GET /app/neighborhoodActivity/:id': {
    answer: `id activityName activityDescription coverImageUrl carouselImageUrls registrationStartTime registrationEndTime startTime
      endTime score signUpStatus locationAddress personLimit registrationCount activityDetails longitude latitude signInRange`,
  },
  'POST /app/neighborhoodActivity/saveSignup': { body: signup },
  'POST /app/neighborhoodActivity/updateSignup': {
    body: { signUpLongitude: 'number', signUpLatitude: 'number', signUpPhoto: 'text', signUpCount: 'number', activityId: 'id' },
  },

  'GET /app/activityFeedback/myFeedback': {
    query: { ...pageFields, activityId: 'id' },
    answer: 'id activityName locationAddress startTime createTime isFeature featureScore content mediaFileUrls',
  },
  'GET /app/activityFeedback/:id': {
    answer: `id activityId isFeature createTime content mediaFile activityName locationAddress startTime featureScore signupRewardScore
      mediaFileUrls`,
  },
  'POST /app/activityFeedback/submit': { body: { activityId: 'id', content: 'text', mediaFile: 'text' } },
}
