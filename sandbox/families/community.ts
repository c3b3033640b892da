import type { CornerShop } from '../../src/api/cornerShop.ts'
import type { Sandbox } from '../http.ts'

const hour = 3600_000

/** A moment so many hours from now, as the service writes it in the community's own time zone. */
export const inHours = (hours: number) =>
  new Date(Date.now() + (hours + 8) * hour).toISOString().slice(0, 19).replace('T', ' ')

const photo = (icon: string) => `/cdn/photo/${icon}.jpg?size=640x400`

export function community({ get }: Sandbox) {
  const shops: CornerShop[] = [
    { id: 's1', shopName: '老街面馆', coverImageUrl: photo('steaming-bowl'), avgRating: 4.8, totalRank: 1, address: '江陵路 128 号' },
    { id: 's2', shopName: '拾光花店', coverImageUrl: photo('bouquet'), avgRating: 4.25, totalRank: 21, address: '滨文路 36 号' },
    { id: 's3', shopName: '阿力修鞋配钥匙', coverImageUrl: photo('key'), avgRating: 0, totalRank: 0, address: '江畔云庭南门' },
  ]

  get('/app/neighborhoodCornerShop/list', ({ query }) => ({ rows: query.areaCode === '330108' ? shops : [] }))
}
