/*
 * Describes the data behind the assistant's cards, nearly all of it optional, and fills chosen
 * values into a prompt.
 */
import type { ChoiceParams, QuickReply } from '@/features/assistant/api/assistant'
import type { ServiceCharge } from '@/api/service'

/** A text such as "去{address}". The chosen values replace the names in braces. */
interface Interaction { defaultPrompt?: string }

export interface GuideCard { services?: GuidedService[] }
export interface GuidedService {
  name: string
  overview?: string
  priceTag?: string
  coverImageUrl?: string
  charges?: ServiceCharge[]
  quickReplies?: QuickReply[]
}

export interface SpecCard { serviceName?: string, specs?: Spec[] }
export interface Spec { id: string, name: string, price: string | number, params?: ChoiceParams }

export interface AddressCard {
  defaultAddressHint?: string
  addresses?: { contactPerson: string, contactPhone: string, isDefault?: string, address: string }[]
  interaction?: Interaction
}

export interface TimeCard {
  serviceName?: string
  /**
   * A slot can be chosen only if it starts later than this many hours from now. A missing value
   * counts as 0.
   */
  appointmentAdvanceHours?: number
  slots?: OfferedSlot[]
  /**
   * Matters only if `slots` is missing or empty.
   */
  options?: { fallbackSlots?: boolean, businessStart?: string, businessEnd?: string }
  interaction?: Interaction
}
export interface OfferedSlot {
  /** "YYYY-MM-DD" */
  date: string
  /** "HH:mm-HH:mm" */
  timeRange: string
  soldOut?: boolean
  /**
   * Null and a missing value both mean that the number is unknown, so no number is shown.
   */
  remaining?: number | null
  slotConfigId?: string
  params?: ChoiceParams
}

export interface OrderCard {
  orderSummary?: {
    serviceName?: string
    specName?: string
    totalAmount?: string | number
    contactPerson?: string
    contactPhone?: string
    address?: string
    appointmentTime?: string
    couponAvailable?: boolean
    availableCouponCount?: number
  }
  quickReplies?: QuickReply[]
}

/** The amount is in yuan. In the guide to services it is `orderMoney`, elsewhere `orderAmount`. */
export interface PaymentCard { serviceName?: string, orderId?: string, orderAmount?: string | number, orderMoney?: string | number }

interface ServiceChat { enterpriseId?: string, customerServiceLink?: string }
export interface HumanCard extends ServiceChat { title?: string, content?: string, fieldConfig?: ServiceChat | null }

/**
 * Fills in the names one after another, each at its first place only: "去{address}" with the
 * address "1号楼" gives "去1号楼". Null and undefined become empty text, and a name without an entry
 * keeps its braces. The replacement is a function because `replace` would otherwise treat "$&" in
 * a value as a pattern.
 */
export const fillIn = (template: string, values: Record<string, unknown>) =>
  Object.entries(values).reduce((text, [name, value]) => text.replace(`{${name}}`, () => String(value ?? '')), template)
