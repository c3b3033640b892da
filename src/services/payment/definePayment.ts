/**
 * A kind of payment is defined once: how its server is asked what became of the money, and where a success leads. That
 * gives both roads, taking the money and settling what was left open. The phone keeps an open payment by its kind and its
 * order, so every page that could take the money again knows of it.
 */
import type { PayWay } from '@/api/payWay'
import type { ApiResult } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { formatAddress, topPage } from '@/platform/pages'
import { storageKeys } from '@/platform/storage'
import type { PaymentScene } from './paymentChannels'
import {
  clearPendingPayment, describePayment, getPendingPayment, isPaymentFailed, recoverPendingPayment, redirectPaymentSuccess,
  type AskedPayment, type OnlinePaymentOptions, type Recovery, type ResultActions, type SettledPayment,
} from './paymentFlow'
import { fetchWalletBalance, unifiedPay, type PaymentPopupRef, type PaymentRequest } from './unifiedPayment'

/** Without `successRedirect` a success leads to the result page. */
type Road = Pick<OnlinePaymentOptions, 'queryOrder' | 'onCancelOrder' | 'successRedirect' | 'listOrders' | 'querySubject'>

interface Stay {
  /** The page shows what is paid for: it stays, and the success is only said. */
  stays?: boolean
}

interface DefinedPaymentRequest extends Omit<PaymentRequest, 'payOnline'>, Stay {
  /** What is paid for, where that isn't an order which exists before. */
  subject?: string
  payOnline: Omit<NonNullable<PaymentRequest['payOnline']>, keyof Road | 'pendingKey' | 'begunOn'>
}

/** Asks by the order's number, also when only the server knows it. */
function byNumber<Answer>(ask: (payment: AskedPayment) => Promise<Answer>, { listOrders }: Road) {
  return async (payment: AskedPayment) => {
    const { outTradeNo, before = [] } = payment
    const number = outTradeNo || (await listOrders?.(payment))?.find(order => !before.includes(order))
    return number ? ask({ ...payment, outTradeNo: number }) : { code: 200 as const }
  }
}

const shownAddress = () => formatAddress(topPage()!)

/** For what shows after a success and doesn't say it by itself. */
export const sayPaid = () => toast({ text: '支付成功', icon: 'success' })

/** For what is ordered by paying for it; orders that exist before are defined by `defineOrderPayment`. */
export function definePayment(kind: string, road: Road) {
  const keyOf = (subject: string = '') => `payment-flow:${kind}:${subject && `${subject}:`}`
  const { queryOrder, onCancelOrder } = road
  const roadOf = ({ stays }: Stay) => ({
    ...road,
    queryOrder: byNumber(queryOrder, road),
    onCancelOrder: onCancelOrder && byNumber(onCancelOrder, road),
    stays,
    ...(stays && { successRedirect: sayPaid }),
  })

  return {
    pay: (popup: PaymentPopupRef, { subject, stays, payOnline, ...request }: DefinedPaymentRequest) => unifiedPay(popup, {
      ...request,
      payOnline: { ...payOnline, ...roadOf({ stays }), begunOn: shownAddress(), pendingKey: keyOf(subject ?? payOnline.orderId) },
    }),

    /**
     * Settles what was left open: of one subject, what was begun on this very page, as for a form whose order has no number
     * yet, or all of this kind.
     */
    async recover({ subject, begunHere, stays }: Stay & { subject?: string, begunHere?: boolean } = {}): Promise<Recovery> {
      const keys = storageKeys().filter(key =>
        key.startsWith(keyOf(subject)) && (!begunHere || getPendingPayment(key)?.begunOn === shownAddress()))
      const all = await Promise.all(keys.map(pendingKey => recoverPendingPayment({ ...roadOf({ stays }), pendingKey })))
      return all.find(({ handled }) => handled) ?? { handled: false }
    },

    /** Leads to where a success leads, when the page has learnt by itself that it is paid. */
    showPaid(payment: SettledPayment, subject = payment.outTradeNo) {
      clearPendingPayment(keyOf(subject))
      return redirectPaymentSuccess(road.successRedirect, payment)
    },
  }
}

interface OrderRoad<Order> extends Road {
  scene: PaymentScene
  /** The heading of the provider's page. */
  webviewTitle: string
  subtitle?: string
  fetchBalance?: PaymentRequest['fetchBalance']
  /** Asks the server to take the money from the balance, or to begin a payment online. */
  pay: (order: Order & { orderId: string }, way: PayWay, code?: string) => Promise<ApiResult>
  /** What is paid for, where pages ask by something else than the order: what they ask by comes first. */
  subjectOf?: (orderId: string, extra: Record<string, unknown>) => string
  /** The buttons of the result page. */
  resultActions: (orderId: string, extra: Record<string, unknown>) => ResultActions
}

export interface OrderPaymentOptions extends Stay, Pick<PaymentRequest, 'timeLeft' | 'chosenChannelCode' | 'paymentMethods'> {
  orderId: string
  /** Yuan. */
  amount: number | string
  extra?: Record<string, unknown>
  webviewTitle?: string
  /** False opens the page of a success over the one shown. */
  replaceCurrentPage?: boolean
}

/** The server takes the money from the balance before it answers, also when the answer doesn't say so. */
export function markBalancePayRoute(answer: ApiResult): ApiResult {
  if (isPaymentFailed(answer)) return answer
  const data = answer.data as { payRoute?: string } | null
  return { ...answer, data: { ...data, payRoute: data?.payRoute || 'BALANCE' } }
}

/** For orders that exist before they are paid. `Order` is what else `pay` needs of one. */
export function defineOrderPayment<Order extends object = object>(kind: string, definition: OrderRoad<Order>) {
  const {
    scene, subtitle, fetchBalance = fetchWalletBalance, pay, subjectOf = (orderId: string) => orderId, resultActions, ...road
  } = definition
  const payment = definePayment(kind, road)
  /** What hasn't been paid can be paid where the order shows. */
  function actionsOf(orderId: string, extra: Record<string, unknown>) {
    const actions = resultActions(orderId, extra)
    return { retryAction: actions.primaryAction, ...actions }
  }

  return {
    recover: payment.recover,

    pay(popup: PaymentPopupRef, options: Order & OrderPaymentOptions) {
      const { orderId, stays, timeLeft, chosenChannelCode, paymentMethods, extra = {}, replaceCurrentPage = true } = options
      const amount = Number(options.amount) || 0
      return payment.pay(popup, {
        subject: subjectOf(orderId, extra),
        scene,
        amount,
        title: '确认支付',
        ...(subtitle && { subtitle }),
        fetchBalance,
        timeLeft,
        chosenChannelCode,
        stays,
        payBalance: async ({ payChannel }) => markBalancePayRoute(await pay(options, { payChannel })),
        payOnline: {
          scene: 'order',
          orderId,
          amount,
          webviewTitle: options.webviewTitle ?? definition.webviewTitle,
          createOrder: ({ payChannelCode, code }) => pay(options, { channelCode: payChannelCode }, code),
          resultActions: actionsOf(orderId, { amount, ...extra }),
          extra: { amount, ...extra },
          replaceCurrentPage,
          paymentMethods,
        },
      })
    },

    showPaid({ orderId, amount, extra = {}, payChannel = 'BALANCE', paidAt }: Pick<OrderPaymentOptions, 'orderId' | 'extra'> & {
      amount?: number | string
      payChannel?: string
      paidAt?: string
    }) {
      const online = { scene: 'order', resultActions: actionsOf(orderId, extra), extra } as const
      return payment.showPaid({ ...describePayment(online, orderId, payChannel), amount, paidAt }, subjectOf(orderId, extra))
    },
  }
}
