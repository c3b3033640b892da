/*
 * Ties the path of each workflow page to the screen it opens and the title it bears; four entries
 * also set `pullDown`. `satisfies` checks the table against `FeatureRoutes` while its literal
 * paths stay known as keys.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const workflow = {
  'wflow/components/form/sub/ProcessSelect': { screen: 'ProcessSelect', title: '选择流程', pullDown: true },
  'wflow/workspace/workspace': { screen: 'WorkspacePage', title: '工作区', pullDown: true },
  'wflow/submit/submit': { screen: 'ProcessForms', title: '发起流程', pullDown: true },
  'wflow/contacts/contacts': { screen: 'ContactsPage', title: '通讯录', pullDown: true },
  'wflow/instance/instancePreview': { screen: 'ProcessDetail', title: '流程详情' },
  'wflow/submit/InitiateProcess': { screen: 'ProcessStart', title: '提交审批' },
  'wflow/my/UserAgent': { screen: 'UserAgent', title: '用户代理人设置' },
} satisfies FeatureRoutes
