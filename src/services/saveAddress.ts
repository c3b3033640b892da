import { addUserAddressManage, listUserAddressManage, updateUserAddressManage, type UserAddress } from '@/api/address'
import { sendOnce } from './sendOnce'

/** Puts an address into the user's book, a new one once. Answers whether it stands there. */
export const saveAddress = (address: UserAddress) => address.id
  ? updateUserAddressManage(address)
  : sendOnce({ ...address }, addUserAddressManage, {
      name: 'address', list: listUserAddressManage, by: ['address', 'doorNumber', 'contactPerson', 'contactPhone'],
      single: true, change: updateUserAddressManage,
    })
