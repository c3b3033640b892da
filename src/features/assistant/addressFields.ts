import { addressParts, type UserAddress } from '@/api/address'

/** Writes an address in one text for the assistant. A space only separates two numbers, which would become one. */
export const fullAddressText = (address: Partial<UserAddress>) =>
  addressParts(address).reduce((text, part) => text + (/\d$/.test(text) && /^\d/.test(part) ? ' ' : '') + part, '')

/** The fields of an address and its contact, as the assistant expects them. */
export const addressFields = ({ contactPerson = '', contactPhone = '', addressLatitude, addressLongitude, ...address }: UserAddress) => ({
  contactPerson, contactPhone, address: fullAddressText(address),
  addressLatitude: String(addressLatitude ?? ''), addressLongitude: String(addressLongitude ?? ''),
})
