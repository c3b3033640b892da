/*
 * Serves video clips from the `videos` folder beside this module, whole or in part. Each request
 * reads the full file into memory and then cuts out the range.
 */
import { readFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Sandbox } from './http.ts'

const folder = join(dirname(fileURLToPath(import.meta.url)), 'videos')

/** The clips of `videos/`, as `/cdn/video/NAME.mp4`. Players ask for ranges; iPhones play nothing without them. */
export function videos({ site }: Sandbox) {
  site('/cdn/video/', async (request, response, url) => {
    // Only the last part of the address counts, and a file that can't be read becomes a 404.
    const clip = await readFile(join(folder, basename(url.pathname))).catch(() => undefined)
    if (!clip) return response.writeHead(404).end()
    const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(request.headers.range ?? '') ?? []
    const start = Number(from ?? 0)
    // An end beyond the clip is cut back: for 1000 bytes, "bytes=900-2000" sends 900 to 999.
    const end = to ? Math.min(Number(to), clip.length - 1) : clip.length - 1
    response.writeHead(from ? 206 : 200, {
      'Content-Type': 'video/mp4',
      'Content-Length': end - start + 1,
      'Accept-Ranges': 'bytes',
      'Cache-Control': 'max-age=86400',
      ...(from && { 'Content-Range': `bytes ${start}-${end}/${clip.length}` }),
    })
    response.end(clip.subarray(start, end + 1))
  })
}
