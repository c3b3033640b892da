/*
 * Fills the world's appointment list with sample bookings built from catalogue services, and
 * serves that list filtered by user and status. The catalogue's booking handler adds to the same
 * array, so new bookings appear here too. Registration pushes the samples, so running it twice for
 * one world would duplicate them.
 */
import dayjs from 'dayjs'
import type { AppointmentForm } from '../../../src/features/catalogue/api/service.ts'
import { catalogueOf } from '../../ground/services.ts'
import { pageOf, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'

type StoredAppointment = AppointmentForm & { id: string, userId: string, appointmentStatus: string, coverImageUrl?: string }

/** `appointmentStatus` is "1" for unpaid, "2" for paid, "3" for cancelled and "4" for completed bookings. */
export const appointmentsOf = perWorld((): StoredAppointment[] => [])

/** `days` is the number of days until the worker's visit. */
const booked: [serviceId: string, appointmentStatus: string, days: number][] = [
  ['1012', '1', 2], ['1001', '2', 1], ['1033', '2', 3], ['1009', '1', 4], ['1042', '3', -2], ['1020', '4', -5], ['1004', '4', -9],
  ['1051', '3', -12], ['1015', '4', -20], ['1060', '4', -31], ['1002', '4', -44], ['1028', '3', -52], ['1007', '4', -70],
]

export function appointments({ world, get }: Sandbox) {
  const orders = booked.map(([serviceId, appointmentStatus, days], index) => {
    // Every serviceId in the table must exist in the catalogue, or the destructuring below throws.
    const service = catalogueOf(world).services.find(({ id }) => id === serviceId)!
    const { menuId, menuName, title, overview, prepayment, serviceSources } = service
    // The hour runs from 9 to 16 and then starts again: index 8 gives 9.
    const visit = dayjs().add(days, 'day').hour(9 + index % 8).minute(0)
    const isPaid = ['2', '4'].includes(appointmentStatus)
    // Ids count down from 90101. A past visit was created a little over three days before its day:
    // -5 gives 3 + 5 = 8 days ago, less some hours. The code exists only for status "2": index 1
    // with service 1001 gives "WX01 7K1M".
    return {
      id: String(90101 - index), userId: '1', menuId, serviceMenuName: menuName, serviceId, serviceName: title, serviceDetail: overview,
      coverImageUrl: serviceSources?.[0].fileUrl, prepayment, appointmentStatus,
      contactPerson: '王晓梅', contactPhone: '13800000001', address: '江畔云庭 3幢1单元1202室',
      appointmentTime: visit.format('YYYY年MM月DD日 HH:mm'),
      createTime: dayjs().subtract(days < 0 ? 3 - days : 0, 'day').subtract(index * 3 + 1, 'hour').format('YYYY-MM-DD HH:mm:ss'),
      payChannelLabel: isPaid ? '微信支付' : undefined,
      verifyCode: appointmentStatus === '2' ? `WX${serviceId.slice(-2)} 7K${index}M` : undefined,
    }
  })
  appointmentsOf(world).push(...orders)

  // The status is taken out of the query, and the rest goes to pageOf. Without a status, all of
  // the user's bookings match.
  get('/app/userOrder/queryUserAppointmentOrderList', ({ user: { userId }, query: { appointmentStatus, ...page } }) =>
    pageOf(appointmentsOf(world).filter(order => order.userId === userId
      && (!appointmentStatus || order.appointmentStatus === appointmentStatus)), page))
}
