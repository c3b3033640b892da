import type { UserAddress } from '@/api/address'

/** An address as the assistant reads it: nothing in it is said twice, and nothing stands between its parts. */
export const fullAddressText = ({ address, streetName, doorNumber }: Partial<UserAddress>) =>
  [streetName, doorNumber].reduce<string>((text, part) => part && !text.includes(part) ? text + part : text, address ?? '')

/** Where and with whom, as the assistant takes it. */
export const addressFields = ({ contactPerson = '', contactPhone = '', addressLatitude, addressLongitude, ...address }: UserAddress) => ({
  contactPerson, contactPhone, address: fullAddressText(address),
  addressLatitude: String(addressLatitude ?? ''), addressLongitude: String(addressLongitude ?? ''),
})
