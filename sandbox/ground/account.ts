import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { isMobilePhone } from '../../src/utils/phoneNumber.ts'
import { decryptField } from '../ciphers.ts'
import { vehiclesOf } from '../features/cars/userVehicles.ts'
import { Refusal, type Sandbox } from '../http.ts'
import { perWorld, type User } from '../world.ts'
import { assignPhone } from './phones.ts'
import { addPhotos } from './pictures.ts'

/** On a page that asks for fewer digits, users enter the first digits of this code. */
export const smsCode = '123456'
export const password = 'Welmo123'

export function checkSmsCode(code: unknown) {
  if (String(code ?? '').length < 4 || !smsCode.startsWith(String(code))) throw new Refusal('验证码错误或已过期')
}

/** The picture asks for the sum of 8 and 5. */
const captcha = () => readFileSync(join(dirname(fileURLToPath(import.meta.url)), 'captcha.gif'), 'base64')

const passwordsOf = perWorld(({ users }) => new Map(users.map(user => [user.phonenumber, password])))
/** The keys are the users' ids at Apple. */
const appleUsersOf = perWorld(() => new Map<string, User>())

export function account({ world, get, post }: Sandbox) {
  const [passwords, appleUsers] = [passwordsOf(world), appleUsersOf(world)]
  Object.assign(world.users[0], {
    avatar: addPhotos(world, 'woman'), birthday: '1990-03-05', email: 'xiaomei.wang@example.com',
  })
  const login = (user: User) => ({ token: world.createToken(user.phonenumber) })

  function readPhone(value: unknown) {
    const phone = decryptField(value)
    if (!isMobilePhone(phone)) throw new Refusal('手机号格式不正确')
    return phone
  }

  function requireUser(phone: string) {
    const user = world.userOfPhone(phone)
    if (!user) throw new Refusal('未注册用户', 2000)
    return user
  }

  get('/captchaImage', () => ({ captchaEnabled: true, img: captcha(), uuid: 'captcha-1' }))
  get('/smsLoginCaptchaEnc', ({ query }) => void requireUser(readPhone(query.phonenumber)))
  get('/smsCaptchaEnc', ({ query }) => void readPhone(query.phonenumber))

  post('/login', ({ body }) => {
    if (String(body.code).trim() !== '13') throw new Refusal('验证码错误')
    const user = world.users.find(({ userName }) => userName === String(body.username).trim())
    if (!user || passwords.get(user.phonenumber) !== decryptField(body.password)) throw new Refusal('账号或密码错误')
    return login(user)
  })
  post('/smsLoginEnc', ({ body }) => {
    const user = requireUser(readPhone(body.phonenumber))
    checkSmsCode(body.smsCode)
    return login(user)
  })
  post('/registerByMessage', ({ body }) => {
    const phone = readPhone(body.phone)
    checkSmsCode(body.code)
    const user = world.userOfPhone(phone)
    if (user && !body.password) throw new Refusal('该手机号已注册，请直接登录')
    if (body.password) passwords.set(phone, body.password)
    return login(user ?? world.addUser(phone))
  })
  post('/oneClickLogin', ({ body }) => {
    if (!body.appleOpenId) throw new Refusal('授权信息缺失')
    if (body.phoneNumber) {
      const phone = readPhone(body.phoneNumber)
      checkSmsCode(body.smsCode)
      appleUsers.set(body.appleOpenId, world.userOfPhone(phone) ?? world.addUser(phone))
    }
    const user = appleUsers.get(body.appleOpenId)
    return user && login(user)
  })
  /** Signs in a user who comes from the city's own app. */
  post('/tvrLogin', ({ body }) => {
    if (!body.params || String(body.params).includes('expired')) throw new Refusal('授权已过期，请返回重试')
    return login(world.users[1])
  })
  post('/registerUpdateInfo', ({ user, body }) => {
    checkSmsCode(body.smsCode)
    passwords.set(user.phonenumber, decryptField(body.password))
    user.nickName = body.nickName
  })
  post('/updateInfo', ({ user, body: { avatar, faceImage, nickName, sex, birthday, email } }) => {
    if (!String(nickName ?? '').trim()) throw new Refusal('昵称不能为空')
    if (email && !/^\S+@\S+\.\S+$/.test(email)) throw new Refusal('邮箱格式不正确')
    Object.assign(user, { avatar, faceImage, nickName, sex, birthday, email })
  })
  post('/deregister', ({ user, body }) => {
    if (body.phonenumber !== user.phonenumber) throw new Refusal('手机号与当前账号不一致')
    checkSmsCode(body.smsCode)
    passwords.delete(user.phonenumber)
    world.removeUser(user)
  })
  post('/logout', () => undefined)
  get('/getInfo', ({ user, headers }) => {
    assignPhone(world, user.userId, headers)
    const isOwn = ({ userId }: { userId: string }) => userId === user.userId
    return { user, houseInfo: world.houses.filter(isOwn), userVehicle: vehiclesOf(world).filter(isOwn) }
  })
  get('/sandbox/token', ({ query }) => login(world.userOfPhone(query.phone) ?? world.addUser(query.phone)))
}
