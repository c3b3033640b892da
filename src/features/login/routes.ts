/*
 * Maps the page paths of the login feature to the screens that show them, together with the
 * options each page needs. The seven agreement paths share the screen `AgreementPreview` and
 * differ only in the `agreementKey` that they pass to it; the other paths each have a screen of
 * their own. The table is plain data, and `satisfies` checks it against `FeatureRoutes` without
 * widening the type of its keys.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * A key can't be derived from its path: 'children-privacy' passes 'child_policy', and
 * 'software-agreement' passes 'safeware_agreement'.
 */
export const login = {
  'pagesSub/agreement/children-privacy': {
    screen: 'AgreementPreview', props: { agreementKey: 'child_policy' }, title: '', customNavBar: true,
  },
  'pagesSub/agreement/face-protection': {
    screen: 'AgreementPreview', props: { agreementKey: 'face_protection' }, title: '', customNavBar: true,
  },
  'pagesSub/agreement/privacy-infomation': {
    screen: 'AgreementPreview', props: { agreementKey: 'privacy_infomation' }, title: '', customNavBar: true,
  },
  'pagesSub/agreement/privacy-policy': {
    screen: 'AgreementPreview', props: { agreementKey: 'privacy_policy' }, title: '', customNavBar: true,
  },
  'pagesSub/agreement/software-agreement': {
    screen: 'AgreementPreview', props: { agreementKey: 'safeware_agreement' }, title: '', customNavBar: true,
  },
  'pagesSub/agreement/third-infomation': {
    screen: 'AgreementPreview', props: { agreementKey: 'third_infomation' }, title: '', customNavBar: true,
  },
  'pagesSub/agreement/user-agreement': {
    screen: 'AgreementPreview', props: { agreementKey: 'user_agreement' }, title: '', customNavBar: true,
  },
  'pagesSub/login/login': { screen: 'LoginPage', title: '登录', customNavBar: true },
  'pagesSub/login/harmonyPrivacy': { screen: 'FirstConsent', title: '隐私协议', customNavBar: true, noScroll: true, transparent: true },
  'pagesSub/login/register': { screen: 'RegisterPage', title: '新用户注册' },
  'pagesSub/login/bindPhone': { screen: 'BindPhone', title: '绑定手机', onlyFrom: 'app' },
  'pagesSub/login/forgetPassword': { screen: 'ForgottenPassword', title: '忘记密码' },
  'pagesSub/tvr/login': { screen: 'CityHandOver', title: 'Tivora登录', onlyFrom: 'otherApp' },
} satisfies FeatureRoutes
