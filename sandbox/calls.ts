/** What each call may hold, feature by feature; a call that isn't here hasn't been looked up yet. */
import { calls as activities } from './features/activities/calls.ts'
import { calls as borrowing } from './features/borrowing/calls.ts'
import { calls as care } from './features/care/calls.ts'
import { calls as cars } from './features/cars/calls.ts'
import { calls as childcare } from './features/childcare/calls.ts'
import { calls as fees } from './features/fees/calls.ts'
import { calls as health } from './features/health/calls.ts'
import { calls as housekeeping } from './features/housekeeping/calls.ts'
import { calls as houseMarket } from './features/houseMarket/calls.ts'
import { calls as laundry } from './features/laundry/calls.ts'
import { calls as neighbourhood } from './features/neighbourhood/calls.ts'
import { calls as news } from './features/news/calls.ts'
import { calls as payment } from './features/payment/calls.ts'
import { calls as points } from './features/points/calls.ts'
import { calls as property } from './features/property/calls.ts'
import { calls as renovation } from './features/renovation/calls.ts'
import { calls as repairs } from './features/repairs/calls.ts'
import { calls as serviceOrders } from './features/serviceOrders/calls.ts'
import { calls as serviceCards } from './features/serviceOrders/cardCalls.ts'
import { calls as servicePoint } from './features/servicePoint/calls.ts'
import { calls as venues } from './features/venues/calls.ts'
import { calls as visitors } from './features/visitors/calls.ts'
import { calls as votes } from './features/votes/calls.ts'
import { calls as washCar } from './features/washCar/calls.ts'
import { calls as wedding } from './features/wedding/calls.ts'
import { calls as workflow } from './features/workflow/calls.ts'
import { calls as cameras } from './ground/calls/cameras.ts'
import { calls as mall } from './ground/calls/mall.ts'
import type { Calls } from './listen.ts'

export const calls: Calls = {
  ...activities,
  ...borrowing,
  ...cameras,
  ...care,
  ...cars,
  ...childcare,
  ...fees,
  ...health,
  ...housekeeping,
  ...houseMarket,
  ...laundry,
  ...mall,
  ...neighbourhood,
  ...news,
  ...payment,
  ...points,
  ...property,
  ...renovation,
  ...repairs,
  ...serviceCards,
  ...serviceOrders,
  ...servicePoint,
  ...venues,
  ...visitors,
  ...votes,
  ...washCar,
  ...wedding,
  ...workflow,
}
