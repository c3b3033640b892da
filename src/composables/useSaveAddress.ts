import { addUserAddressManage, listUserAddressManage, updateUserAddressManage, type UserAddress } from '@/api/address'
import { useSend, type Sending } from './useSend'

type Field = keyof UserAddress

/** Fields that change together: half of one place with half of another would lead nowhere. */
const parts: Field[][] = [
  ['address', 'doorNumber', 'addressLongitude', 'addressLatitude', 'areaCode', 'areaName', 'streetCode', 'streetName'],
  ['contactPerson', 'addressTitle', 'contactPhone'],
  ['addressLabel'],
  ['isDefault'],
]

interface AddressForm extends Pick<Sending<[], UserAddress, UserAddress>, 'done' | 'after' | 'leave' | 'pause'> {
  form: UserAddress
  /** The address as the user has found it. */
  shown: () => UserAddress
  /** Completes the form before it goes out. */
  prepare: () => Promise<unknown>
}

/**
 * Saves the address of a form in the user's book. Of an address that stands there only the changed parts go out: another phone may
 * have changed the others.
 */
export function useSaveAddress({ form, shown, prepare, ...sending }: AddressForm) {
  /** These parts go out each time: after a lost answer nobody knows how they stand. */
  const sentParts = new Set<Field[]>()

  function update(address: UserAddress) {
    const before = shown()
    const isChanged = (field: Field) => (address[field] ?? '') !== (before[field] ?? '')
    for (const part of parts) if (part.some(isChanged)) sentParts.add(part)
    const fields = ['id', ...[...sentParts].flat()]
    return updateUserAddressManage(Object.fromEntries(Object.entries(address).filter(([field]) => fields.includes(field))))
  }

  return useSend<[], UserAddress, UserAddress>({
    ...sending,
    async record() {
      await prepare()
      return { ...form }
    },
    send: address => address.id ? update(address) : addUserAddressManage(address),
    stands: form.id ? 'again' : {
      name: 'address', list: listUserAddressManage, by: ['address', 'doorNumber', 'contactPerson', 'contactPhone'],
      single: true, change: updateUserAddressManage,
    },
  })
}
