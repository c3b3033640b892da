import type { Pages } from '@/platform/pages'

export const login = {
  'pagesSub/agreement/children-privacy': { screen: 'AgreementPreview', props: { agreementKey: 'child_policy' }, title: '', ownBar: true },
  'pagesSub/agreement/face-protection': { screen: 'AgreementPreview', props: { agreementKey: 'face_protection' }, title: '', ownBar: true },
  'pagesSub/agreement/privacy-infomation': {
    screen: 'AgreementPreview', props: { agreementKey: 'privacy_infomation' }, title: '', ownBar: true,
  },
  'pagesSub/agreement/privacy-policy': { screen: 'AgreementPreview', props: { agreementKey: 'privacy_policy' }, title: '', ownBar: true },
  'pagesSub/agreement/software-agreement': {
    screen: 'AgreementPreview', props: { agreementKey: 'safeware_agreement' }, title: '', ownBar: true,
  },
  'pagesSub/agreement/third-infomation': {
    screen: 'AgreementPreview', props: { agreementKey: 'third_infomation' }, title: '', ownBar: true,
  },
  'pagesSub/agreement/user-agreement': { screen: 'AgreementPreview', props: { agreementKey: 'user_agreement' }, title: '', ownBar: true },
  'pagesSub/login/login': { screen: 'LoginPage', title: '登录', ownBar: true },
  'pagesSub/login/harmonyPrivacy': { screen: 'FirstConsent', title: '隐私协议', ownBar: true, fixed: true, transparent: true },
  'pagesSub/login/register': { screen: 'RegisterPage', title: '新用户注册' },
  'pagesSub/login/bindPhone': { screen: 'BindPhone', title: '绑定手机', toldBy: 'app' },
  'pagesSub/login/forgetPassword': { screen: 'ForgottenPassword', title: '忘记密码' },
  'pagesSub/tvr/login': { screen: 'CityHandOver', title: 'Tivora登录', toldBy: 'otherApp' },
} satisfies Pages
