/*
 * Maps the paths of this feature's pages to their screens and titles. The keys have no leading
 * slash, while links such as the detail paths in the feedback kinds begin with one. Their uneven
 * spelling and capitals are part of the path, so a key can only change together with the links to
 * it.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * The closing satisfies checks the entries against FeatureRoutes but keeps the exact paths in the
 * type, which a plain annotation could widen.
 */
export const repairs = {
  'pagesneighborhood/feedBackRequest/feedBackRequest': { screen: 'neighbourhood/FeedbackRequest', title: '意见反馈', customNavBar: true },
  'pagesneighborhood/feedBackDetail/feedBackDetail': { screen: 'neighbourhood/FeedbackDetailPage', title: '反馈详情' },
  'pagesneighborhood/feedBackRecord/feedBackRecord': { screen: 'neighbourhood/MyFeedback', title: '我的反馈' },
  'pagesProperty/snap/snapReport': { screen: 'snapshots/SnapshotReport', title: '社区随手拍', customNavBar: true },
  'pagesProperty/snap/reportRecord': { screen: 'snapshots/MySnapshots', title: '随手拍记录' },
  'pagesProperty/snap/reportRecordDetail': { screen: 'snapshots/SnapshotDetail', title: '随手拍详情' },
  'pagesProperty/snap/snapPage': { screen: 'snapshots/PublicSnapshots', title: '随手拍公示' },
  'pagespropertyServices/repairRequest/repairRequest': { screen: 'RepairRequest', title: '物业维修', customNavBar: true },
  'pagespropertyServices/repairRequest/detail': { screen: 'RepairDetail', title: '物业维修详情' },
  'pagespropertyServices/feedBack/feedBackRequest': { screen: 'complaints/ComplaintRequest', title: '物业投诉', customNavBar: true },
  'pagespropertyServices/feedBack/detail': { screen: 'complaints/ComplaintDetail', title: '反馈详情' },
  'pagespropertyServices/repairRequest/repairRecord': { screen: 'MyRepairs', title: '我的报修' },
  'pagespropertyServices/repairRequest/repairRecordProperty': { screen: 'RepairsToHandle', title: '物业维修' },
  'pagespropertyServices/feedBack/feedBackRecord': { screen: 'complaints/MyComplaints', title: '我的反馈' },
  'pagespropertyServices/feedBack/feedBackRecordProperty': { screen: 'complaints/ComplaintsToHandle', title: '投诉反馈' },
} satisfies FeatureRoutes
