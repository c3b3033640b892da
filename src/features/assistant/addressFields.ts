import { addressParts, type UserAddress } from '@/api/address'

/** Joins the parts of an address to one text. A space stands only between two numbers, because they would read as one number. */
export const fullAddressText = (address: Partial<UserAddress>) =>
  addressParts(address).reduce((text, part) => text + (/\d$/.test(text) && /^\d/.test(part) ? ' ' : '') + part, '')

/** The fields of an address and its contact, as the assistant expects them. */
export const addressFields = ({ contactPerson = '', contactPhone = '', addressLatitude, addressLongitude, ...address }: UserAddress) => ({
  contactPerson, contactPhone, address: fullAddressText(address),
  addressLatitude: String(addressLatitude ?? ''), addressLongitude: String(addressLongitude ?? ''),
})
