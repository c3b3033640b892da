/*
 * Maps the page paths of the monitoring feature to their screens, titles and display options as
 * plain data, which `satisfies` checks against `FeatureRoutes` while `monitoring` keeps its exact
 * paths as keys.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const monitoring = {
  'pages/video/monitor': { screen: 'MonitorTab', title: '监控', customNavBar: true },
  'pagesProperty/videoMonitoring/list': { screen: 'cameras/CameraList', title: '视频监控' },
  'pagesProperty/videoMonitoring/detail': { screen: 'cameras/CameraPicture', title: '监控详情', darkNavBar: true },
  'pagesSub/video/video': { screen: 'VideoList', title: '视频' },
  'pagesSub/video/monitorDetail': { screen: 'MonitorDetail', title: '监控详情' },
  'pagesSub/video/video-player': { screen: 'VideoPlayer', title: '视频播放', darkNavBar: true, onlyFrom: 'app' },
} satisfies FeatureRoutes
