/*
 * Imitates live cameras by playing recorded FLV clips in a loop. Lists and stream addresses cover
 * the places near the user's bound houses. A stream address carries a key from `keys`, which
 * `/live/` accepts once instead of a login. The clip is then split by `readClip`, its head is sent
 * once, and its pictures follow at a steady pace with new times from `withTime`.
 */
import { randomUUID } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { basename, dirname, join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import type { MonitorDevice, MonitorGroup } from '../../src/features/monitoring/api/monitor.ts'
import { isBound } from '../features/houses/houseBindings.ts'
import { Refusal, type Call, type Sandbox } from '../http.ts'
import { perWorld } from '../world.ts'

const folder = join(dirname(fileURLToPath(import.meta.url)), 'cameras')

type Camera = MonitorDevice & {
  /** Without a scene, the camera is offline. */
  scene?: string
}
/**
 * `near` and `scene` are for the sandbox's own use: `near` decides who sees the place, and `scene`
 * names the picture and clip files.
 */
interface Place extends MonitorGroup {
  monitors: Camera[]
  /** The communities whose residents may watch. */
  near: string[]
}

export const placesOf = perWorld((): Place[] => {
  // Numbers the cameras from 1 with two digits: the first one for "34020010" gets the code
  // "3402001001". A camera listed without a scene has no header image either.
  const cameras = (prefix: string, ...list: [deviceName: string, scene?: string][]) => list.map(([deviceName, scene], index): Camera => ({
    deviceCode: `${prefix}${String(index + 1).padStart(2, '0')}`, deviceName, scene, headerImage: scene && `sandbox:/live/${scene}.jpg`,
  }))
  const community = (id: string, communityName: string, monitors: Camera[]) => ({ community: { communityName }, near: [id], monitors })
  const school = (near: string[], schoolName: string, monitors: Camera[]) => ({ school: { schoolName }, near, monitors })
  return [
    community('101', '江畔云庭', cameras('34020010', ['小区正门', 'gate'], ['中心花园', 'garden'], ['地下车库 B 区', 'garage'], ['3 幢电梯厅'])),
    community('102', '金桂花园', cameras('34020020', ['东门 & 快递柜', 'gate'], ['儿童乐园', 'garden'])),
    community('103', '听澜雅苑', cameras('34020030', ['地下车库入口', 'garage'])),
    school(['101', '102'], '江畔小学', cameras('34030010', ['学校正门', 'school'], ['操场', 'garden'])),
    school(['102', '103'], '金桂幼儿园', cameras('34030020', ['园门口', 'school'])),
  ]
})

/**
 * With `completeEvery`, this makes one complete picture every 2 seconds. Neither number is read
 * from the clips, so new clips must be recorded to match.
 */
const picturesPerSecond = 12
/** Every 24th picture is complete. Players must begin at a complete picture, because the others contain only what has changed. */
const completeEvery = 24

/**
 * Splits an FLV file into its tags. The first 13 bytes are the file header and an empty size
 * field. Each tag has 11 bytes of header, its data, and 4 bytes repeating the size, hence the 15:
 * data of 100 bytes makes a tag of 115.
 */
function readClip(file: Buffer) {
  const tags: Buffer[] = []
  for (let at = 13; at < file.length; at += tags.at(-1)!.length) tags.push(file.subarray(at, at + file.readUIntBE(at + 1, 3) + 15))
  // Type 9 is video, and a 1 in byte 12 marks picture data. The decoder's configuration has a 0
  // there, so it goes into the head, which players need before the first picture.
  const isPicture = (tag: Buffer) => tag[0] === 9 && tag[12] === 1
  return { head: [file.subarray(0, 13), ...tags.filter(tag => !isPicture(tag))], pictures: tags.filter(isPicture) }
}

/**
 * FLV stores the lower 24 bits of the time in bytes 4 to 6 and the upper 8 bits in byte 7, so
 * 16777217 ms becomes 1 and 1. The tag is copied because the loop uses the same pictures again.
 */
function withTime(ms: number, picture: Buffer) {
  const tag = Buffer.from(picture)
  tag.writeUIntBE(ms % 2 ** 24, 4, 3)
  tag[7] = ms / 2 ** 24
  return tag
}

export const openStreamsOf = perWorld(() => new Set<ServerResponse>())

export function cameras({ world, get, site }: Sandbox) {
  const places = placesOf(world)
  const streams = openStreamsOf(world)
  // A key is valid for 30 seconds and for one request.
  const keys = new Map<string, { deviceCode: string, until: number }>()

  // `near` contains strings, so the community IDs are converted before they are compared. A user
  // without a bound house gets no places.
  const placesFor = ({ user }: Call) => {
    const homes = world.houses.filter(house => house.userId === user.userId && isBound(house)).map(({ communityId }) => String(communityId))
    return places.filter(({ near }) => near.some(id => homes.includes(id)))
  }

  for (const kind of ['community', 'school'] as const) {
    get(`/app/${kind}/monitor/groupList`, (call): MonitorGroup[] => {
      const { keyword = '', pageNum = 1, pageSize = 10 } = call.query
      // Places without a matching camera are removed before the page is cut out, so they don't
      // leave gaps in it. Page 2 with a size of 10 takes items 10 to 19.
      const found = placesFor(call).filter(place => place[kind])
        .map(place => ({ [kind]: place[kind], monitors: place.monitors.filter(({ deviceName }) => deviceName.includes(keyword)) }))
        .filter(({ monitors }) => monitors.length)
      return found.slice((Number(pageNum) - 1) * Number(pageSize), Number(pageNum) * Number(pageSize))
    })
  }

  get('/app/monitor/stream/flv/:deviceCode', (call) => {
    const { deviceCode } = call.params
    // Searches the user's own places, so a camera elsewhere gets the same refusal as an unknown
    // code.
    const camera = placesFor(call).flatMap(({ monitors }) => monitors).find(camera => camera.deviceCode === deviceCode)
    if (!camera) throw new Refusal('您没有查看该监控的权限')
    if (!camera.scene) throw new Refusal('设备已离线，请稍后再试')
    const key = randomUUID()
    keys.set(key, { deviceCode, until: Date.now() + 30_000 })
    return `sandbox:/live/${deviceCode}.flv?key=${key}`
  })

  site('/live/', async (_request, response, url) => {
    const name = basename(url.pathname)
    if (name.endsWith('.jpg')) {
      const picture = await readFile(join(folder, name)).catch(() => undefined)
      return response.writeHead(picture ? 200 : 404, { 'Content-Type': 'image/jpeg', 'Cache-Control': 'max-age=86400' }).end(picture)
    }
    const key = url.searchParams.get('key') ?? ''
    const { deviceCode, until = 0 } = keys.get(key) ?? {}
    // The key is used up even if the checks below fail.
    keys.delete(key)
    // All places are searched, because the right to watch was checked when the key was issued.
    const camera = places.flatMap(({ monitors }) => monitors).find(camera => camera.deviceCode === deviceCode)
    if (!camera?.scene || name !== `${deviceCode}.flv` || until < Date.now()) return response.writeHead(403).end()

    streams.add(response)
    response.on('close', () => streams.delete(response))
    response.writeHead(200, { 'Content-Type': 'video/x-flv', 'Cache-Control': 'no-store' })
    const { head, pictures } = readClip(await readFile(join(folder, `${camera.scene}.flv`)))
    response.write(Buffer.concat(head))
    // All sending times are counted from this moment, so the delays of single timers don't add up.
    const opened = Date.now()
    // The first picture depends on the time, so that all viewers see the same moment.
    const firstPicture = Math.floor(opened / 1000 * picturesPerSecond / completeEvery) * completeEvery
    // Stops when the viewer leaves or the camera loses its scene. The remainder makes the clip
    // start over; its number of pictures must be a multiple of 24 for `firstPicture` to be a
    // complete one. Opened 3 seconds into the clock, the stream begins at picture 24, not 36.
    for (let sent = 0; camera.scene && !response.destroyed; sent++) {
      // Gives 0, 83, 167 and so on. For the first second the sending time has already passed, so
      // about 12 pictures go out almost at once and fill the player's buffer.
      const ms = Math.round(sent * 1000 / picturesPerSecond)
      // Each picture is sent one second early, so that the player doesn't have to wait for it.
      await setTimeout(opened + ms - 1000 - Date.now())
      response.write(withTime(ms, pictures[(firstPicture + sent) % pictures.length]))
    }
    response.end()
  })
}
