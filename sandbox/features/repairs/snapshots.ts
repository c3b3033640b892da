/*
 * Serves problem reports with photos from a list kept for each world, and answers them without any
 * staff. A report has status '0' while it waits, '1' once accepted and '2' once dealt with.
 * Posting puts a report at the front of the list and starts two timers, which move it on through
 * `handleSnapshot` and message its owner. The owner can edit or remove it only while it waits, so
 * `findWaiting` guards both calls.
 */
import type { SnapshotReport } from '../../../src/features/repairs/api/snapshot.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'
import { inHours } from '../../ground/times.ts'
import { homeIn } from '../houses/houseBindings.ts'
import { sendMessage } from '../../ground/messages.ts'
import { fileUrlsOf, fileIdsIn } from '../../ground/oss.ts'
import { findOrRefuse, nextId } from '../../ground/records.ts'

type Report = SnapshotReport & { id: string, userId: string }

export const snapshotsOf = perWorld((world) => {
  // `more` is spread last, so it can replace the defaults: report '1' moves to community '102'
  // this way and appears in that community's list only.
  const report = (
    id: string, userId: string, hoursAgo: number, description: string, icons: string[], more: Partial<Report> = {},
  ): Report => ({
    id, userId, description, communityId: '101', communityName: '江畔云庭', status: '0', createTime: inHours(-hoursAgo),
    mediaFile: addPhotos(world, ...icons), ...more,
  })
  return [
    report('5', '1', 5, '5 幢北侧路灯不亮，晚上散步看不清台阶', ['lightbulb', 'moon-stars']),
    report('4', '2', 35, '快递柜旁纸箱堆了两天，挡住了无障碍坡道', ['package'], { status: '1', solution: '已通知保洁，今天下午清走。' }),
    report('3', '1', 65, '南门绿化带有一棵树倒了', ['tree', 'leaf'], {
      status: '2', solution: '已围挡现场，请绕行西侧步道。', handlingId: addPhotos(world, 'potted-plant'), handlingSituation: '倒伏的树已移走，补种了一棵香樟。',
    }),
    report('2', '5', 95, '游泳池边的地砖松动，小朋友容易绊倒', [], { status: '2', solution: '已安排工程部查看。', handlingSituation: '松动的地砖已重新铺好。' }),
    report('1', '1', 20, '7 幢门禁刷卡要刷好几次才开', ['key'], { communityId: '102', communityName: '金桂花园', status: '1', solution: '读卡器已报修，等待配件。' }),
  ]
})

/**
 * Moves a report one step, from '0' to '1' or from '1' to '2', and does nothing at '2'.
 */
export function handleSnapshot(world: World, report: Report) {
  if (report.status === '2') return
  // Read before the assignment below changes the status, because the message afterwards still
  // depends on it.
  const isNew = report.status === '0'
  Object.assign(report, isNew
    ? { status: '1', solution: '已收到，物业工程部正在安排人员到现场查看。' }
    : { status: '2', handlingId: addPhotos(world, 'wrench'), handlingSituation: '现场已处理完毕，感谢您的反馈。' })
  sendMessage(world, report.userId, {
    title: isNew ? '随手拍已受理' : '随手拍已处理', content: isNew ? report.solution : report.handlingSituation,
    path: `/pagesProperty/snap/reportRecordDetail?id=${report.id}`,
  })
}

export function snapshots({ world, get, post, put, delete: remove }: Sandbox) {
  const reports = snapshotsOf(world)
  const base = '/app/userCommunitySnapshot'
  const shown = (report: Report) => ({ ...report, mediaFileUrl: fileUrlsOf(world, report.mediaFile) })

  // Returns the stored report itself, not a copy, so callers can change it in place or find it
  // with `indexOf`.
  function findWaiting({ user }: Call, id: unknown) {
    const report = findOrRefuse(reports, id)
    if (report.userId !== user.userId) throw new Refusal('只能修改自己提交的记录')
    if (report.status !== '0') throw new Refusal('物业已受理，无法修改')
    return report
  }

  function readReport({ body }: Call) {
    const { description = '', mediaFile } = body as SnapshotReport
    const files = fileIdsIn(world, mediaFile)
    if (!files.length || files.length > 5) throw new Refusal('请上传1至5张照片')
    // The minimum ignores spaces at both ends but the maximum counts them: two letters with four
    // spaces around them are refused. The text is stored untrimmed.
    if (description.trim().length < 3 || description.length > 500) throw new Refusal('问题描述应为3至500个字')
    return { description, mediaFile: files.join(',') }
  }

  get(`${base}/communityList`, ({ query }) =>
    pageOf(reports.filter(({ communityId }) => communityId === query.communityId).map(shown), query))
  get(`${base}/list`, ({ user, query }) => pageOf(reports.filter(({ userId }) => userId === user.userId).map(shown), query))
  get(`${base}/:id`, ({ params }) => shown(findOrRefuse(reports, params.id)))

  post(base, (call) => {
    const { userId, communityId, communityName } = homeIn(world, call.user, call.body.communityId)
    const report: Report = {
      ...readReport(call), id: nextId(reports), userId, communityId, communityName, status: '0', createTime: inHours(0),
    }
    reports.unshift(report)
    // The first timer accepts the report and the second completes it. One removed in the meantime
    // is skipped, and `unref` lets the process exit while timers are waiting.
    for (const minutes of [3, 6]) setTimeout(() => reports.includes(report) && handleSnapshot(world, report), minutes * 60_000).unref?.()
  })
  // `readReport` returns just the description and the photos, so other fields in the body can't
  // change the status or the owner.
  put(base, call => void Object.assign(findWaiting(call, call.body.id), readReport(call)))
  remove(`${base}/:id`, call => void reports.splice(reports.indexOf(findWaiting(call, call.params.id)), 1))
}
