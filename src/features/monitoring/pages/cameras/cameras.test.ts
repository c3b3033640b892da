/*
 * Tests the camera list and the camera page through the app, against the sandbox. The player is
 * replaced by one that only reads the stream, so the tests can follow playback by counting the
 * connections in `streams`. The app is signed in once for the whole file, and each test starts at
 * the camera list. The last test signs in with another phone number, so it belongs at the end.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { getMonitorFlvStream } from '@/features/monitoring/api/monitor'
import { livePlayer } from '@/platform/livePlayer'
import { back, push, topPage } from '@/platform/pages'
import { openStreamsOf, placesOf } from '~/sandbox/sites/cameras'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { refusalPattern, sandbox } from '~/test/sandbox'

const streams = openStreamsOf(sandbox.world)
const elevator = placesOf(sandbox.world)[0].monitors[3]

// The first chunk counts as the first picture, so `loadeddata` is sent after it. After that the
// loop reads until the stream ends, which is thrown as an error, or until `stop` aborts the fetch,
// which makes `read` reject. The promise never resolves by itself.
livePlayer.replace({
  async play(video, address, stop) {
    const reader = (await fetch(address, { signal: stop })).body!.getReader()
    await reader.read()
    video.dispatchEvent(new Event('loadeddata'))
    for (;;) if ((await reader.read()).done) throw new Error('the stream has ended')
  },
})

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(() => openApp('/pagesProperty/videoMonitoring/list'))

test('the user can search cameras by name, and the search text stays when they switch to the schools', async () => {
  await waitFor(() => page().getByText('小区正门'))
  await type('请输入监控名', '操场')
  await waitFor(() => page().getByText('暂无数据'))
  await tap('学校')
  await waitFor(() => page().getByText('江畔小学'))
  // The school's group is listed but this camera isn't, which shows that the search text still
  // filters after the switch.
  expect(page().queryByText('学校正门')).toBeNull()
  await type('请输入监控名', '')
  await waitFor(() => page().getByText('学校正门'))
})

test('a camera plays only while its page is visible, each time with a new stream', async () => {
  await tap('东门 & 快递柜')
  await waitFor(() => expect([topPage()!.title, streams.size]).toEqual(['东门 & 快递柜', 1]))
  // Kept for comparison, because a count of 1 after the return can't tell a new stream from the
  // old one.
  const [first] = streams
  await push('/pagesSub/healthdiet/healthdiet')
  await waitFor(() => expect(streams.size).toBe(0))
  await back()
  await waitFor(() => expect(streams.size).toBe(1))
  expect(streams.has(first)).toBe(false)
  await back()
  await waitFor(() => expect(streams.size).toBe(0))
})

test('if a camera has no picture, or the picture breaks off, the user can connect again', async () => {
  await tap('3 幢电梯厅')
  await waitFor(() => dialogs().getByText(refusalPattern('设备已离线，请稍后再试')))
  elevator.scene = 'garage' // now the camera is online
  await tap('重新连接')
  await waitFor(() => expect(document.querySelector('.page.top video')).toHaveProperty('controls', true))
  elevator.scene = undefined // now it is offline again
  await waitFor(() => page().getByText('摄像头暂时没有画面'))
  expect(streams.size).toBe(0)
})

test('the address of a live video works only once, and only residents get such an address', async () => {
  const address = await getMonitorFlvStream('3402001001')
  const open = async () => {
    const leave = new AbortController()
    const { status } = await fetch(address, { signal: leave.signal })
    leave.abort()
    return status
  }
  // The first fetch uses the address up, even though it is aborted as soon as the status is known,
  // so the second one gets 403.
  expect([await open(), await open()]).toEqual([200, 403])
  await signIn('13800000004')
  await expect(getMonitorFlvStream('3402001001')).rejects.toMatchObject({ msg: '您没有查看该监控的权限' })
})
