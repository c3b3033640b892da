import type { Pages } from '@/platform/pages'

export const login = {
  'pagesSub/agreement/children-privacy': { screen: 'agreements/ChildrenPrivacy', title: '', ownBar: true },
  'pagesSub/agreement/face-protection': { screen: 'agreements/FaceProtection', title: '', ownBar: true },
  'pagesSub/agreement/privacy-infomation': { screen: 'agreements/PrivacyInformation', title: '', ownBar: true },
  'pagesSub/agreement/privacy-policy': { screen: 'agreements/PrivacyPolicyPage', title: '', ownBar: true },
  'pagesSub/agreement/software-agreement': { screen: 'agreements/SoftwareAgreement', title: '', ownBar: true },
  'pagesSub/agreement/third-infomation': { screen: 'agreements/ThirdParties', title: '', ownBar: true },
  'pagesSub/agreement/user-agreement': { screen: 'agreements/UserAgreement', title: '', ownBar: true },
  'pagesSub/login/login': { screen: 'LoginPage', title: '登录', ownBar: true },
  'pagesSub/login/harmonyPrivacy': { screen: 'FirstConsent', title: '隐私协议', ownBar: true, fixed: true, transparent: true },
  'pagesSub/login/register': { screen: 'RegisterPage', title: '新用户注册' },
  'pagesSub/login/bindPhone': { screen: 'BindPhone', title: '绑定手机', toldBy: 'app' },
  'pagesSub/login/forgetPassword': { screen: 'ForgottenPassword', title: '忘记密码' },
  'pagesSub/tvr/login': { screen: 'CityHandOver', title: 'Tivora登录', toldBy: 'otherApp' },
} satisfies Pages
