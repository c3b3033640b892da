import { addressParts, type UserAddress } from '@/api/address'

/** An address as the assistant reads it: nothing stands between its parts, unless two numbers would become one. */
export const fullAddressText = (address: Partial<UserAddress>) =>
  addressParts(address).reduce((text, part) => text + (/\d$/.test(text) && /^\d/.test(part) ? ' ' : '') + part, '')

/** Where and with whom, as the assistant takes it. */
export const addressFields = ({ contactPerson = '', contactPhone = '', addressLatitude, addressLongitude, ...address }: UserAddress) => ({
  contactPerson, contactPhone, address: fullAddressText(address),
  addressLatitude: String(addressLatitude ?? ''), addressLongitude: String(addressLongitude ?? ''),
})
