import { addUserAddressManage, listUserAddressManage, updateUserAddressManage, type UserAddress } from '@/api/address'
import { useSend, type Sending } from './useSend'

type Field = keyof UserAddress

/** Each group is saved as a whole, so that an address can't get the street of one place and the position of another. */
const fieldGroups: Field[][] = [
  ['address', 'doorNumber', 'addressLongitude', 'addressLatitude', 'areaCode', 'areaName', 'streetCode', 'streetName'],
  ['contactPerson', 'addressTitle', 'contactPhone'],
  ['addressLabel'],
  ['isDefault'],
]

interface AddressForm extends Pick<Sending<[], UserAddress, UserAddress>, 'successToast' | 'onSaved' | 'leave' | 'leaveDelay'> {
  form: UserAddress
  /** Returns the address as it was when the user opened the form. */
  shown: () => UserAddress
  prepare: () => Promise<unknown>
}

/** Only the changed groups of fields are sent, because another phone may have changed the rest. */
export function useSaveAddress({ form, shown, prepare, ...sending }: AddressForm) {
  /** Each try sends all changed groups, because the server may not have received the earlier tries. */
  const sentGroups = new Set<Field[]>()

  function update(address: UserAddress) {
    const before = shown()
    const isChanged = (field: Field) => (address[field] ?? '') !== (before[field] ?? '')
    for (const group of fieldGroups) if (group.some(isChanged)) sentGroups.add(group)
    const fields = ['id', ...[...sentGroups].flat()]
    return updateUserAddressManage(Object.fromEntries(Object.entries(address).filter(([field]) => fields.includes(field))))
  }

  return useSend<[], UserAddress, UserAddress>({
    ...sending,
    async getEntries() {
      await prepare()
      return { ...form }
    },
    send: address => address.id ? update(address) : addUserAddressManage(address),
    ifAnswerLost: form.id ? 'sendAgain' : {
      name: 'address', list: listUserAddressManage, identifyBy: ['address', 'doorNumber', 'contactPerson', 'contactPhone'],
      isUnique: true, change: updateUserAddressManage,
    },
  })
}
