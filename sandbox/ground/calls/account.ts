import type { Calls } from '../../listen.ts'

export const calls: Calls = {
  'POST /updateInfo': {
    body: {
      userId: 'id', userName: 'text', avatar: 'text', faceImage: 'text', nickName: 'text', phone: 'text', sex: 'text', email: 'text',
      birthday: 'text',
    },
  },
  'POST /deregister': { body: { phonenumber: 'text', smsCode: 'text' } },
  'POST /logout': {},
}
