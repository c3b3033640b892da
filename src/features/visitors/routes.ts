/*
 * Connects the paths of the visit, invitation and property record pages with their screens, titles
 * and settings. The keys have no leading slash, though the tests push the same paths with one.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * `satisfies` checks the entries but keeps the exact paths in the type. `countsVisit` marks the
 * two pages that check a code at the gate, where the server counts each loading as a visit, so
 * loading one again isn't harmless.
 */
export const visitors = {
  'pagespropertyServices/visitorRegister/visitorRegister': { screen: 'VisitRegister', title: '预约申请', customNavBar: true },
  'pagespropertyServices/visitorRegister/visitorRecord': { screen: 'VisitRecords', title: '访客记录' },
  'pagespropertyServices/visitorRegister/visitorQrcode': { screen: 'VisitPass', title: '访客通行证' },
  'pagespropertyServices/visitorInvitation/visitorInvitation': { screen: 'invitations/InviteVisitor', title: '来访邀请', customNavBar: true },
  'pagespropertyServices/visitorInvitation/myInvitation/detail': {
    screen: 'invitations/InvitationPoster', title: '我的邀请详情', customNavBar: true,
  },
  'pagespropertyServices/PropertyRecords/PropertyRecords': { screen: 'PropertyRecords', title: '物业记录', customNavBar: true },
  'pagespropertyServices/visitorRegister/review/review': { screen: 'review/VisitReviews', title: '来访审批' },
  'pagespropertyServices/visitorRegister/review/detail': { screen: 'review/VisitReview', title: '来访审批' },
  'pagespropertyServices/visitorInvitation/myInvitation/myInvitation': { screen: 'invitations/MyInvitations', title: '我的邀请' },
  'pagespropertyServices/visitorInvitation/myInvitation/verifyqrcode': {
    screen: 'invitations/InvitationCheck', title: '邀请验证', countsVisit: true,
  },
  'pagespropertyServices/visitorRegister/verifyqrcode': { screen: 'VisitorCheck', title: '访客验证', countsVisit: true },
} satisfies FeatureRoutes
