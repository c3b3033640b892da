/*
 * Maps page paths to their screens, titles and options. `satisfies` checks the entries against
 * `FeatureRoutes` but keeps their exact types for importers.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const outsidePages = {
  'pagesSub/test/test': { screen: 'TestPage', title: '测试', customNavBar: true },
  'pagesSub/webview/commonwebview': { screen: 'OutsidePage', title: '', customNavBar: true },
  'pagesSub/test/testPlayer': { screen: 'TestPlayer', title: '播放器页面' },
  'pagesSub/webview/webview': { screen: 'PlainPage', title: '详情' },
  'pagesSub/pay/mpPayBridge': { screen: 'MiniProgramPayment', title: '微信支付', onlyFrom: 'trustedSite' },
} satisfies FeatureRoutes
