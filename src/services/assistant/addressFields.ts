import { formatServiceAddress, type UserAddress } from '@/api/address'

/** Where and with whom, as the assistant takes it. */
export const addressFields = ({ contactPerson = '', contactPhone = '', addressLatitude, addressLongitude, ...address }: UserAddress) => ({
  contactPerson, contactPhone, address: formatServiceAddress(address),
  addressLatitude: String(addressLatitude ?? ''), addressLongitude: String(addressLongitude ?? ''),
})
