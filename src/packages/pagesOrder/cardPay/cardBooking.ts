import { formatServiceAddress, type UserAddress } from '@/api/address'
import { addOrderByPackage, getServicePackageOrder } from '@/api/cardOrder'
import type { ApiError } from '@/api/request'
import type { AppointmentTimeChoice } from '@/components/service/appointmenttime/appointmenttime.vue'

/** What a card's page hands over: the service to book, and the card that pays for it. */
export interface CardBookingInfo {
  /** The service's name. */
  packageName: string
  specificationId: string
  packageOrderId: string
  packageId?: string
  /** The card's name. */
  names?: string
}

interface Wishes { info: CardBookingInfo, address: UserAddress, visit: AppointmentTimeChoice, remark: string }

const send = ({ info, address, visit, remark }: Wishes) => addOrderByPackage({
  addressLatitude: address.addressLatitude,
  addressLongitude: address.addressLongitude,
  addressId: address.id,
  contactPerson: address.contactPerson,
  contactPhone: address.contactPhone,
  address: formatServiceAddress(address),
  appointmentTime: visit.appointmentTime || `${visit.date} ${visit.time}`,
  appointmentDate: visit.appointmentDate || visit.date,
  slotConfigId: visit.slotConfigId ?? '',
  packageOrderId: info.packageOrderId,
  packageId: info.packageId,
  specificationId: info.specificationId,
  remark,
  orderMoney: 0,
})

/** Books once: when an answer gets lost, the card tells before the next try whether the visit has been taken off it. */
export function useCardBooking({ packageOrderId, specificationId }: CardBookingInfo) {
  async function countUses() {
    const card = await getServicePackageOrder(packageOrderId)
    return card?.infoList?.find(item => item.serviceChargeId === specificationId)?.availableNum ?? 0
  }
  let usesBefore: number | undefined

  return async (wishes: Wishes) => {
    const uses = await countUses()
    if (usesBefore !== undefined && uses < usesBefore) return
    usesBefore = undefined
    await send(wishes).catch((error: ApiError) => {
      if (error.code === 'REQUEST_FAIL') usesBefore = uses
      throw error
    })
  }
}
