/*
 * Lists the pages of the account area, from the user's own tab to messages, family, devices,
 * points, coupons and closing the account. Each key is a page path without a leading slash, and
 * its value names the screen to show and the page's title. Pages that draw their own navigation
 * bar also set `customNavBar`. The object holds data alone and runs no code.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * `satisfies` checks the entries against `FeatureRoutes` but keeps the exact keys in the type,
 * which a plain type annotation would widen.
 */
export const account = {
  'pages/mime/mime': { screen: 'AccountTab', title: '我的', customNavBar: true },
  'pagesSub/msg/msg': { screen: 'messages/MessageSamples', title: '消息', customNavBar: true },
  'pagesSub/mime/message/index': { screen: 'messages/MyMessages', title: '我的消息', customNavBar: true },
  'pagesSub/mime/familyMember': { screen: 'family/FamilyMembers', title: '家庭成员' },
  'pagesSub/mime/healthRecord': { screen: 'family/HealthRecord', title: '健康档案' },
  'pagesSub/mime/deviceManage': { screen: 'devices/DeviceList', title: '家庭设备' },
  'pagesSub/mime/deviceAdd': { screen: 'devices/DeviceAdd', title: '添加设备' },
  'pagesSub/mime/points/pointSignIn': { screen: 'points/SignInSample', title: '积分签到', customNavBar: true },
  'pagesSub/mime/setting': { screen: 'SettingsPage', title: '设置' },
  'pagesSub/mime/about': { screen: 'AboutWelmo', title: '关于我们' },
  'pagesSub/mime/myInfo': { screen: 'profile/MyProfile', title: '个人信息' },
  'pagesSub/mime/invite/index': { screen: 'invite/InviteFriends', title: 'APP邀请' },
  'pagesSub/mime/cancelAccount': { screen: 'closing/CloseAccount', title: '账号注销' },
  'pagesSub/mime/cancelAccountVerify': { screen: 'closing/CloseAccountCheck', title: '账号注销验证' },
  'pagesSub/mime/coupon/coupon': { screen: 'coupons/CouponsPage', title: '优惠券' },
  'pagesSub/mime/collect/collect': { screen: 'FavoriteSamples', title: '我的收藏' },
  'pagesSub/mime/points/points': { screen: 'points/PointsSamples', title: '我的积分' },
  'pagesSub/mime/myInfo-first/myInfo-first': { screen: 'profile/FirstProfile', title: '编辑个人信息' },
} satisfies FeatureRoutes
