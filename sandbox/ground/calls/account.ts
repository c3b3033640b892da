/*
 * Declares the HTTP calls for sign-in, registration, the user's profile, dictionaries, app
 * settings and file upload, as plain data without handling code. Each key joins a method and a
 * path, where a part such as `:key` stands for a parameter. The value describes the query, body or
 * files that go in, with short words such as 'text', 'number' and 'id' for the kinds of field, and
 * `answer` names the fields that come back. An empty object states nothing beyond the method and
 * path.
 */
import type { Calls } from '../../callSpec.ts'

/**
 * Shared by the two calls that ask for an SMS code, so that their queries can't drift apart. `as
 * const` keeps 'text' and 'number' as literal types; without it they would widen to string.
 */
const smsCode = { phonenumber: 'text', smsCodeType: 'number' } as const

export const calls: Calls = {
  'GET /captchaImage': { answer: 'captchaEnabled img uuid' },
  'GET /smsLoginCaptchaEnc': { query: smsCode },
  'GET /smsCaptchaEnc': { query: smsCode },
  'POST /login': { body: { username: 'text', password: 'text', code: 'text', uuid: 'text', cid: 'text' }, answer: 'token' },
  'POST /smsLoginEnc': { body: { phonenumber: 'text', smsCode: 'text', cid: 'text' }, answer: 'token' },
  'POST /registerByMessage': { body: { phone: 'text', code: 'text', cid: 'text', username: 'text', password: 'text' }, answer: 'token' },
  'POST /oneClickLogin': {
    body: { appleOpenId: 'text', loginType: 'text', cid: 'text', phoneNumber: 'text', smsCode: 'text' },
    answer: 'token',
  },
  'POST /tvrLogin': { body: { params: 'text' }, answer: 'token' },
  'POST /registerUpdateInfo': { body: { nickName: 'text', password: 'text', smsCode: 'text' } },
  'POST /updateInfo': {
    body: {
      userId: 'id', userName: 'text', avatar: 'text', faceImage: 'text', nickName: 'text', phone: 'text', sex: 'text', email: 'text',
      birthday: 'text',
    },
  },
  'POST /deregister': { body: { phonenumber: 'text', smsCode: 'text' } },
  'POST /logout': {},
  'GET /getInfo': {
    answer: `user userId userName nickName phonenumber sex avatar faceImage birthday email houseInfo id houseId communityId communityName
      doorNumber propertyName authName authPhone identity approvalStatus isUnbind isDefault userVehicle licensePlate`,
  },
  'GET /myAppMenuList': { answer: 'id parentId menuName menuRoute menuType|jumpType types iconUrl enabled appId originalId' },
  'GET /getAllDictByDictType': { query: { dictType: 'text' }, answer: 'dictValue dictLabel dictType dictSort listClass', ordered: true },
  'GET /app/agreement/getContextByKey/:key': {},
  'GET /app/config/configKey/:key': {},
  'GET /app/navigation/config': {
    answer: 'loginWhiteList needBindHouse currentCommunityNeedBind chooseCommunityAccess version enabledCount',
  },
  'GET /app/user/personalQrCode': {},
  'POST /app/oss/upload': { files: { file: 'any' }, answer: 'ossId url' },
  'GET /app/oss/listByIds/:ids': { answer: 'ossId url' },
  'DELETE /app/oss/:id': {},
}
