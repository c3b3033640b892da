import { addressParts, type UserAddress } from '@/api/address'

/** Puts a space between two numbers, because they would otherwise look like one number. */
export const fullAddressText = (address: Partial<UserAddress>) =>
  addressParts(address).reduce((text, part) => text + (/\d$/.test(text) && /^\d/.test(part) ? ' ' : '') + part, '')

export const addressFields = ({ contactPerson = '', contactPhone = '', addressLatitude, addressLongitude, ...address }: UserAddress) => ({
  contactPerson, contactPhone, address: fullAddressText(address),
  addressLatitude: String(addressLatitude ?? ''), addressLongitude: String(addressLongitude ?? ''),
})
