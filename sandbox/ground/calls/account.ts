import type { Calls } from '../../listen.ts'

const smsCode = { phonenumber: 'text', smsCodeType: 'number' } as const

export const calls: Calls = {
  'GET /captchaImage': {},
  'GET /smsLoginCaptchaEnc': { query: smsCode },
  'GET /smsCaptchaEnc': { query: smsCode },
  'POST /login': { body: { username: 'text', password: 'text', code: 'text', uuid: 'text', cid: 'text' } },
  'POST /smsLoginEnc': { body: { phonenumber: 'text', smsCode: 'text', cid: 'text' } },
  'POST /registerByMessage': { body: { phone: 'text', code: 'text', cid: 'text', username: 'text', password: 'text' } },
  'POST /oneClickLogin': { body: { appleOpenId: 'text', loginType: 'text', cid: 'text', phoneNumber: 'text', smsCode: 'text' } },
  'POST /tvrLogin': { body: { params: 'text' } },
  'POST /registerUpdateInfo': { body: { nickName: 'text', password: 'text', smsCode: 'text' } },
  'POST /updateInfo': {
    body: {
      userId: 'id', userName: 'text', avatar: 'text', faceImage: 'text', nickName: 'text', phone: 'text', sex: 'text', email: 'text',
      birthday: 'text',
    },
  },
  'POST /deregister': { body: { phonenumber: 'text', smsCode: 'text' } },
  'POST /logout': {},
  'GET /getInfo': {},
  'GET /myAppMenuList': {},
  'GET /getAllDictByDictType': { query: { dictType: 'text' } },
  'GET /app/agreement/getContextByKey/:key': {},
  'GET /app/config/configKey/:key': {},
  'GET /app/navigation/config': {},
  'GET /app/user/personalQrCode': {},
  'POST /app/oss/upload': { files: { file: 'any' } },
  'GET /app/oss/listByIds/:ids': {},
  'DELETE /app/oss/:id': {},
}
