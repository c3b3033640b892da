import type { FieldRule } from 'vant'
import { required } from '@/utils/rules'

const maxLength = 50

/** If the server has already stored a longer name, it stays valid until the user changes it. */
export const nickNameRules = (stored = ''): FieldRule[] => [
  required('请填写昵称'),
  // An emoji counts as one letter.
  { message: `昵称最多${maxLength}个字`, validator: (name: string) => name === stored || [...name].length <= maxLength },
]
