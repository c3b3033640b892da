import { addUserAddressManage, listUserAddressManage, updateUserAddressManage, type UserAddress } from '@/api/address'
import { sendOnce } from './sendOnce'

/** What changes together: half a place with half of another is where nobody lives. */
const parts: (keyof UserAddress)[][] = [
  ['address', 'doorNumber', 'addressLongitude', 'addressLatitude', 'areaCode', 'areaName', 'streetCode', 'streetName'],
  ['contactPerson', 'addressTitle', 'contactPhone'],
  ['addressLabel'],
  ['isDefault'],
]

/**
 * Of an address that stands already only what the user has changed: the rest may have been changed on another phone meanwhile.
 * `known` is how it may stand by what this phone knows.
 */
function changesIn(address: UserAddress, known: UserAddress[]) {
  const isChanged = (field: keyof UserAddress) => known.some(before => (address[field] ?? '') !== (before[field] ?? ''))
  const changed = parts.filter(part => part.some(isChanged)).flat()
  return Object.fromEntries(Object.entries(address).filter(([field]) => ['id', ...changed].includes(field)))
}

/** What seemed to fail may have arrived: who takes it back hasn't changed what was shown before. */
const unsure = new Map<string, UserAddress[]>()

async function update(id: string, address: UserAddress, shown: UserAddress) {
  const earlier = unsure.get(id) ?? []
  unsure.set(id, [...earlier, { ...address }])
  await updateUserAddressManage(changesIn(address, [shown, ...earlier]))
  return unsure.delete(id)
}

/** Puts an address into the user's book, a new one once. Answers whether it stands there. */
export const saveAddress = (address: UserAddress, shown: UserAddress) => address.id
  ? update(address.id, address, shown)
  : sendOnce({ ...address }, addUserAddressManage, {
      name: 'address', list: listUserAddressManage, by: ['address', 'doorNumber', 'contactPerson', 'contactPhone'],
      single: true, change: updateUserAddressManage,
    })
