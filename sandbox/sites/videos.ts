/*
 * Offers a paged list of videos and serves the clips that the list points to. The entries are
 * built once, when the routes are registered, and their source addresses lead to the second route
 * here. That route reads a clip from the `videos` folder beside this module and sends all of it or
 * the range that the request names.
 */
import { readFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { PublishedVideo } from '../../src/features/monitoring/api/video.ts'
import { photoOf } from '../ground/pictures.ts'
import { pageOf, type Sandbox } from '../http.ts'

const folder = join(dirname(fileURLToPath(import.meta.url)), 'videos')

/**
 * Several titles share a clip, so there are fewer files than entries.
 */
const published: [title: string, cover: string, clip: string][] = [
  ['灭火器怎么用：提、拔、握、压', 'fire-extinguisher', 'safety'],
  ['十分钟快手炒时蔬，少油也香', 'bowl-food', 'kitchen'],
  ['阳台绿植浇水指南：见干见湿', 'potted-plant', 'garden'],
  ['跟着邻居练静坐，睡前五分钟放松肩颈', 'person-simple-tai-chi', 'stretch'],
  ['客厅清扫从哪里开始？保洁阿姨的顺序', 'broom', 'cleaning'],
  ['空调开几度最舒服又省电', 'snowflake', 'cooling'],
  ['厨房起火别泼水', 'fire', 'safety'],
  ['番茄鸡蛋的三种做法', 'egg', 'kitchen'],
  ['楼下花园的郁金香开了', 'flower-tulip', 'garden'],
  ['长者椅上操第一课', 'person-simple-tai-chi', 'stretch'],
  ['木地板这样拖不留水印', 'spray-bottle', 'cleaning'],
  ['空调滤网自己就能洗', 'fan', 'cooling'],
  ['楼道不堆物，逃生不耽误', 'door-open', 'safety'],
  ['给孩子的彩虹蔬菜盘', 'carrot', 'kitchen'],
]

export function videos({ get, site }: Sandbox) {
  // The index serves as the seed of the cover, so entries with the same cover name still ask for
  // different pictures.
  const list = published.map(([videoTitle, cover, clip], index): PublishedVideo => ({
    videoTitle,
    videoCoverUrl: photoOf(cover, '640x360', `${index}`),
    videoSourceUrl: `/cdn/video/${clip}.mp4`,
  }))
  get('/app/videoManage/list', ({ query }) => pageOf(list, query))

  site('/cdn/video/', async (request, response, url) => {
    // `basename` drops any folders in the address, so the file is looked up directly in `folder`.
    // A failed read gives `undefined` and so a 404.
    const clip = await readFile(join(folder, basename(url.pathname))).catch(() => undefined)
    if (!clip) return response.writeHead(404).end()
    // Only a single range with a start matches. Any other header, or none, leads to the whole clip
    // with status 200.
    const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(request.headers.range ?? '') ?? []
    const start = Number(from ?? 0)
    // Both ends count. For a clip of 1000 bytes, "bytes=0-1" sends 2 bytes and "bytes=200-" sends
    // 800, from 200 to 999.
    const end = to ? Math.min(Number(to), clip.length - 1) : clip.length - 1
    response.writeHead(from ? 206 : 200, {
      'Content-Type': 'video/mp4',
      'Content-Length': end - start + 1,
      'Accept-Ranges': 'bytes',
      'Cache-Control': 'max-age=86400',
      ...(from && { 'Content-Range': `bytes ${start}-${end}/${clip.length}` }),
    })
    // `subarray` leaves out its end, hence the + 1.
    response.end(clip.subarray(start, end + 1))
  })
}
