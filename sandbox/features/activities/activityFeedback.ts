/*
 * Lets users who took part in an activity write one feedback about it, and later marks that
 * feedback as featured. Submitting checks the signup, an earlier feedback and the content before
 * it stores anything. A timer then sets the mark, adds the points and sends a message. Stored
 * feedback holds only the id of its activity, and the name, place and scores are looked up for
 * each answer.
 */
import type { ActivityFeedback } from '../../../src/features/activities/api/activityFeedback.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { activitiesOf, signupsOf } from './communityActivities.ts'
import { sendMessage } from '../../ground/messages.ts'
import { fileUrlsOf, fileIdsIn } from '../../ground/oss.ts'
import { findOwn, nextId } from '../../ground/records.ts'
import { addPoints } from '../points/points.ts'

interface Feedback extends Pick<ActivityFeedback, 'id' | 'activityId' | 'content' | 'createTime'> {
  userId: string
  /**
   * File ids joined by commas. The answers add the addresses that belong to them.
   */
  mediaFile: string
  isFeature: string
}

const feedbackOf = perWorld((world): Feedback[] => [{
  id: '1', userId: '1', activityId: 't6', isFeature: '1', createTime: inHours(-762),
  content: '路线选得好，一路都有树荫。领队照顾走得慢的老人，还给大家拍了合影。下次想走夜景线。',
  mediaFile: addPhotos(world, 'sneaker', 'camera'),
}])

/**
 * Searches only the second list of activities and relies on a match. Feedback with an id that is
 * not in it would make the callers throw when they take the result apart.
 */
const activityOf = (world: World, { activityId }: Feedback) => activitiesOf(world)[1].find(({ id }) => id === activityId)!

/**
 * Without a `featureScore` the mark and the message still come, with 0 points. The path in the
 * message leads to the detail page by the id of the feedback.
 */
function praiseFeedback(world: World, feedback: Feedback) {
  const { activityName, featureScore } = activityOf(world, feedback)
  feedback.isFeature = '1'
  addPoints(world, feedback, Number(featureScore ?? 0), `优质反馈：${activityName}`)
  sendMessage(world, feedback.userId, {
    title: '您的反馈被评为优质反馈', content: `感谢您对“${activityName}”的建议，额外奖励 ${featureScore ?? 0} 积分。`,
    path: `/pagesProperty/cummunity-activity/feedbackDetail?id=${feedback.id}`,
  })
}

export function activityFeedback({ world, get, post }: Sandbox) {
  const all = feedbackOf(world)
  const base = '/app/activityFeedback'

  // The activity's `score` is renamed to `signupRewardScore`, to keep it apart from the extra
  // points for featured feedback.
  function addDetails(feedback: Feedback): ActivityFeedback {
    const { activityName, locationAddress, startTime, score, featureScore } = activityOf(world, feedback)
    return {
      ...feedback, activityName, locationAddress, startTime, featureScore, signupRewardScore: score,
      mediaFileUrls: fileUrlsOf(world, feedback.mediaFile),
    }
  }

  get(`${base}/myFeedback`, ({ user, query }) => {
    // Without an `activityId` in the query, the user gets their feedback on all activities.
    const found = all.filter(({ userId, activityId }) => userId === user.userId && (!query.activityId || activityId === query.activityId))
    return pageOf(found.map(addDetails), query)
  })
  get(`${base}/:id`, call => addDetails(findOwn(all, call, call.params.id, '反馈不存在')))
  post(`${base}/submit`, ({ user: { userId }, body }) => {
    const { activityId, content = '', mediaFile } = body
    // Asks only for the two ids, so the same test works for signups and for feedback.
    const isOfUserAndActivity = (record: { userId: string, activityId: string }) =>
      record.userId === userId && record.activityId === activityId
    const signup = signupsOf(world).find(isOfUserAndActivity)
    // A missing signup gives undefined and is refused in the same way as one with another status.
    if (signup?.signUpStatus !== '2') throw new Refusal('参加活动并签到后才能反馈')
    if (all.some(isOfUserAndActivity)) throw new Refusal('您已反馈过该活动')
    const files = fileIdsIn(world, mediaFile)
    // Photos are optional, up to three. A text of nothing but spaces is refused.
    if (!String(content).trim() || files.length > 3) throw new Refusal('反馈内容不正确')
    const feedback: Feedback = {
      id: nextId(all), userId, activityId, content, mediaFile: files.join(','), isFeature: '0', createTime: inHours(0),
    }
    all.unshift(feedback)
    // The praise comes after three minutes, and only if the process is still running. In Node,
    // `unref` lets the process end without waiting for the timer. Where a timer is a plain number,
    // as in browsers, the optional call does nothing.
    setTimeout(() => praiseFeedback(world, feedback), 3 * 60_000).unref?.()
  })
}
