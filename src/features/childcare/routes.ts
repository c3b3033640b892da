/*
 * Maps the page paths of the childcare feature to their screens and titles, with extra options for
 * some pages.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * `satisfies` checks each entry against `FeatureRoutes` but keeps the exact paths in the type, so
 * a misspelt path in a lookup can fail to compile.
 */
export const childcare = {
  'pagesChildcare/pages/index': { screen: 'ChildcareHome', title: '托育服务', customNavBar: true },
  'pagesChildcare/pages/institution': { screen: 'InstitutionDetail', title: '机构介绍' },
  'pagesChildcare/pages/class': { screen: 'ClassList', title: '班级与课程' },
  'pagesChildcare/pages/teacher': { screen: 'TeacherList', title: '师资团队' },
  'pagesChildcare/pages/appointment': { screen: 'VisitBooking', title: '预约参观' },
  'pagesChildcare/pages/appointment-success': { screen: 'VisitBooked', title: '预约成功', onlyFrom: 'app' },
  'pagesChildcare/pages/enrollment': { screen: 'EnrollmentForm', title: '在线报名' },
  'pagesChildcare/pages/enrollment-success': { screen: 'EnrollmentDetail', title: '报名成功', customNavBar: true },
  'pagesChildcare/pages/my-records': { screen: 'MyRecords', title: '我的记录' },
} satisfies FeatureRoutes
