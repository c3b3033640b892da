/*
 * Ranks property companies by average stars and takes one rating per user, company and month.
 * Ratings change the running sums in place, and the ranking is worked out from them again at each
 * request, so a new rating counts at once.
 */
import type { PropertyRanking, PropertyRankings } from '../../../src/features/votes/api/propertyRating.ts'
import { Refusal, type Sandbox } from '../../http.ts'
import { perWorld, propertyNames } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { homeIn } from '../houses/houseBindings.ts'

const ratingsOf = perWorld(() => ({
  /** Each company has the sum of its stars and the number of its ratings. */
  companies: new Map([
    [propertyNames[101], [1368, 291]], [propertyNames[102], [742, 171]], [propertyNames[103], [987, 207]], [propertyNames[104], [611, 160]],
    ['安和物业', [1204, 262]], ['滨江城市服务集团', [2310, 550]], ['青禾社区服务有限公司', [455, 125]],
  ]),
  /** Each entry is the user, the company and the month, joined by commas. */
  given: new Set<string>(),
}))

export function propertyRatings({ world, get, post }: Sandbox) {
  const { companies, given } = ratingsOf(world)

  // Sorts by the average already rounded to one decimal, so 1368 / 291 counts as 4.7. Companies
  // with equal rounded averages keep their order in the map and still get different ranks.
  const rank = (): PropertyRanking[] => [...companies]
    .map(([deptName, [stars, count]]) => ({ deptName, averageRating: Math.round(stars / count * 10) / 10 }))
    .toSorted((a, b) => b.averageRating - a.averageRating)
    .map((company, index) => ({ ...company, ranking: index + 1 }))

  get('/app/community/propertyRankingWithCurrent', ({ query }): PropertyRankings => {
    const rankingList = rank()
    return { rankingList, currentRanking: rankingList.find(({ deptName }) => deptName === propertyNames[query.communityId]) }
  })

  post('/app/community/rateProperty', ({ user, body: { communityId, rating } }) => {
    const { propertyName } = homeIn(world, user, communityId)
    // Doubling tests for half stars: 3.5 gives 7 and passes, 3.3 gives 6.6 and fails. The
    // condition is negated as a whole so that a missing rating, for which the comparisons are
    // false, is refused as well.
    if (!(rating >= 0.5 && rating <= 5 && Number.isInteger(rating * 2))) throw new Refusal('请选择评分')
    // The first seven characters are the year and month, so the same user can rate again once the
    // month changes.
    const key = [user.userId, propertyName, inHours(0).slice(0, 7)].join()
    if (given.has(key)) throw new Refusal('您本月已评过分，下月再来吧')
    given.add(key)
    const company = companies.get(propertyName!)!
    company[0] += rating
    company[1]++
  })
}
