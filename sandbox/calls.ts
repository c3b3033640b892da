/** The sandbox refuses calls that aren't in these lists. */
import { calls as account } from './features/account/calls.ts'
import { calls as activities } from './features/activities/calls.ts'
import { calls as assistant } from './features/assistant/calls.ts'
import { calls as borrowing } from './features/borrowing/calls.ts'
import { calls as care } from './features/care/calls.ts'
import { calls as cars } from './features/cars/calls.ts'
import { calls as catalogue } from './features/catalogue/calls.ts'
import { calls as childcare } from './features/childcare/calls.ts'
import { calls as fees } from './features/fees/calls.ts'
import { calls as health } from './features/health/calls.ts'
import { calls as houseMarket } from './features/houseMarket/calls.ts'
import { calls as housekeeping } from './features/housekeeping/calls.ts'
import { calls as houses } from './features/houses/calls.ts'
import { calls as laundry } from './features/laundry/calls.ts'
import { calls as neighbourhood } from './features/neighbourhood/calls.ts'
import { calls as news } from './features/news/calls.ts'
import { calls as outsidePages } from './features/outsidePages/calls.ts'
import { calls as payment } from './features/payment/calls.ts'
import { calls as points } from './features/points/calls.ts'
import { calls as property } from './features/property/calls.ts'
import { calls as renovation } from './features/renovation/calls.ts'
import { calls as repairs } from './features/repairs/calls.ts'
import { calls as serviceOrders } from './features/serviceOrders/calls.ts'
import { calls as cardCalls } from './features/serviceOrders/cardCalls.ts'
import { calls as servicePoint } from './features/servicePoint/calls.ts'
import { calls as venues } from './features/venues/calls.ts'
import { calls as visitors } from './features/visitors/calls.ts'
import { calls as votes } from './features/votes/calls.ts'
import { calls as washCar } from './features/washCar/calls.ts'
import { calls as wedding } from './features/wedding/calls.ts'
import { calls as workflow } from './features/workflow/calls.ts'
import { calls as session } from './ground/calls/account.ts'
import { calls as addresses } from './ground/calls/addresses.ts'
import { calls as cameras } from './ground/calls/cameras.ts'
import { calls as coupons } from './ground/calls/coupons.ts'
import { calls as communities } from './ground/calls/houses.ts'
import { calls as mall } from './ground/calls/mall.ts'
import { calls as messages } from './ground/calls/messages.ts'
import { calls as speech } from './ground/calls/speech.ts'
import { calls as videos } from './ground/calls/videos.ts'
import type { Calls } from './callSpec.ts'

/**
 * One record of declared calls, merged from the lists of the features and of the ground folder.
 * The keys are "METHOD /path", so each call keeps its own entry as long as no two lists declare
 * the same key. If two do, the later spread replaces the whole earlier spec without an error;
 * query, body and answer fields aren't merged. A new list has to be both imported and spread here.
 * Several lists are renamed on import because their files share a name: `session` and `account`
 * both come from an account.ts, `communities` and `houses` from a folder or file called houses.
 */
export const calls: Calls = {
  ...account,
  ...activities,
  ...addresses,
  ...assistant,
  ...borrowing,
  ...cameras,
  ...cardCalls,
  ...care,
  ...cars,
  ...catalogue,
  ...childcare,
  ...communities,
  ...coupons,
  ...fees,
  ...health,
  ...houseMarket,
  ...housekeeping,
  ...houses,
  ...laundry,
  ...mall,
  ...messages,
  ...neighbourhood,
  ...news,
  ...outsidePages,
  ...payment,
  ...points,
  ...property,
  ...renovation,
  ...repairs,
  ...serviceOrders,
  ...servicePoint,
  ...session,
  ...speech,
  ...venues,
  ...videos,
  ...visitors,
  ...votes,
  ...washCar,
  ...wedding,
  ...workflow,
}
