export interface UserInfo {
  userId: string | number
  userName: string
  nickName: string
  avatar: string
  sex: string
  phonenumber: string
  [field: string]: unknown
}
