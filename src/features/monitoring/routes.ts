import type { Pages } from '@/platform/pages'

export const monitoring = {
  'pages/video/monitor': { screen: 'MonitorTab', title: '监控', ownBar: true },
  'pagesProperty/videoMonitoring/list': { screen: 'cameras/CameraList', title: '视频监控' },
  'pagesProperty/videoMonitoring/detail': { screen: 'cameras/CameraPicture', title: '监控详情', dark: true },
  'pagesSub/video/video': { screen: 'VideoList', title: '视频' },
  'pagesSub/video/monitorDetail': { screen: 'MonitorDetail', title: '监控详情' },
  'pagesSub/video/video-player': { screen: 'VideoPlayer', title: '视频播放', dark: true, toldBy: 'app' },
} satisfies Pages
