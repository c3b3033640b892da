import { envConfig } from '@/envConfig'
import { toast } from '@/platform/dialogs'
import type { AsRead } from '@/utils/answer'
import { encrypt } from '@/utils/crypto/encrypt'
import { asList, asRecord } from '@/utils/shapes'
import { failureKinds, ApiError } from './failures'
import { request, requestData } from './request'
import { asLatestSignIn } from './token'
import type { UserHouseInfo } from './house'

export interface UserInfo {
  userId: string
  userName: string
  nickName: string
  avatar: string
  sex: string
  phonenumber: string
  [field: string]: unknown
}

export interface Account {
  user?: UserInfo
  houseInfo: UserHouseInfo[]
  userVehicle: Vehicle[]
}

export interface Vehicle {
  licensePlate?: string
  isDefault?: string
}

const noToken = { isToken: false }

interface Session { token: string }

export interface PasswordLogin {
  username: string
  password: string
  code: string
  uuid: string
  cid: string
}

export interface SmsLogin {
  phonenumber: string
  smsCode: string
  cid: string
}

export interface Registration {
  phone: string
  code: string
  cid?: string
  username?: string
  password?: string
}

interface AppleLogin {
  appleOpenId: string
  loginType: string
  cid: string
  phoneNumber: string
  smsCode: string
}

/** Without a token the sign-in has failed, even if the server reports a success. */
function checkSession(session?: Partial<Session>) {
  if (session?.token) return session as Session
  toast('登录失败，请重试')
  throw new ApiError({ code: failureKinds.noToken, msg: '登录失败，请重试' })
}

const post = <Data extends AsRead<Data>>(url: string, data: unknown) => requestData<Data>({ url, method: 'post', data, headers: noToken })
const signIn = async (url: string, data: unknown) => checkSession(await post<Session>(url, data))

export const login = asLatestSignIn(async (data: PasswordLogin) => signIn('/login', { ...data, password: await encrypt(data.password) }))

export const smsLogin = asLatestSignIn(async (data: SmsLogin) =>
  signIn('/smsLoginEnc', { ...data, phonenumber: await encrypt(data.phonenumber) }))

export const registerByMessage = asLatestSignIn(async (data: Registration) =>
  signIn('/registerByMessage', { ...data, phone: await encrypt(data.phone) }))

export const oneClickLogin = asLatestSignIn(async (data: AppleLogin) => {
  const phoneNumber = data.phoneNumber && await encrypt(data.phoneNumber)
  const session = await post<Partial<Session> | undefined>('/oneClickLogin', { ...data, phoneNumber })
  return session?.token ? session as Session : undefined
})

/** `params` comes from the link that the user opened in the city's app. If the server refuses, the answer has no token. */
export const tvrLogin = asLatestSignIn((params: string) => post<Partial<Session> | undefined>('/tvrLogin', { params }))

export const smsCodeTypes = { register: 11, login: 12, deregister: 14, verify: 16 } as const
type SmsCodeType = (typeof smsCodeTypes)[keyof typeof smsCodeTypes]

const askForCode = async (url: string, phonenumber: string, smsCodeType: SmsCodeType) =>
  request({ url, params: { phonenumber: await encrypt(phonenumber), smsCodeType }, headers: noToken })

export const sendSmsCode = (data: { phonenumber: string, smsCodeType: SmsCodeType }) =>
  askForCode('/smsCaptchaEnc', data.phonenumber, data.smsCodeType)

export const sendLoginCode = (phonenumber: string) => askForCode('/smsLoginCaptchaEnc', phonenumber, smsCodeTypes.login)

export const getCaptcha = () =>
  requestData<{ captchaEnabled?: boolean, img: string, uuid: string }>({ url: '/captchaImage', headers: noToken })

export const updateFirstProfile = async (data: { nickName: string, password: string, smsCode: string }) =>
  request({ url: '/registerUpdateInfo', method: 'post', data: { ...data, password: await encrypt(data.password) } })

export const sexes = { male: '0', female: '1' }

export interface UserProfile {
  userId?: string
  userName?: string
  /** The id of the profile picture. */
  avatar: string
  /** The id of a photo of the user's face. */
  faceImage: string
  nickName: string
  phone: string
  /** One of `sexes`. */
  sex: string
  email: string
  /** "1990-03-05" */
  birthday: string
}

export const updateProfile = (data: UserProfile) => request({ url: '/updateInfo', method: 'post', data })

export const deregister = (data: { phonenumber: string, smsCode: string }) => request({ url: '/deregister', method: 'post', data })

const withToken = (token: string) => ({ isToken: false, [envConfig.TOKEN_NAME]: envConfig.TOKEN_PREFIX + token })

export async function getInfo(token?: string): Promise<Account> {
  const account = asRecord<Account>(await requestData({ url: '/getInfo', ...token && { headers: withToken(token), quiet: true } }))
  const { user } = account
  // Some servers send the user's id as `id`, others as `userId`.
  if (user) user.userId ??= user.id as string
  return { ...account, houseInfo: asList(account.houseInfo), userVehicle: asList(account.userVehicle) }
}

/** The caller passes the token, because the phone may have deleted its copy already. */
export const logout = (token: string) => request({ url: '/logout', method: 'post', quiet: true, headers: withToken(token) })

/** The code is valid only for a short time. */
export const getPersonalQrCode = async () => {
  const code = await requestData<string>({ url: '/app/user/personalQrCode' })
  return (code ?? '').trim()
}
