/*
 * Keeps the files of each world in memory. An upload stores the bytes and returns an id and an
 * address; a request below `/oss/` finds the id in that address and sends the bytes back.
 * `addFile` registers a file by its address alone, without an owner or content, so it can be
 * listed, but this code neither deletes nor serves it.
 */
import { randomInt } from 'node:crypto'
import type { OssFile } from '../../src/api/oss.ts'
import { Refusal, type Sandbox } from '../http.ts'
import { perWorld, type World } from '../world.ts'

interface StoredFile extends OssFile {
  userId?: string
  type?: string
  content?: Buffer
}

/** Like the server's ids, this id is too long for a JavaScript number. */
const newId = () => `19${String(randomInt(2 ** 47)).padStart(17, '0')}`

export const filesOf = perWorld(() => new Map<string, StoredFile>())

export function addFile(world: World, url: string) {
  const ossId = newId()
  filesOf(world).set(ossId, { ossId, url, originalName: url.split('/').at(-1) })
  return ossId
}

/**
 * Null or undefined gives no ids. Unknown ids are dropped, and the others keep their order and
 * repeats.
 */
export const fileIdsIn = (world: World, text: unknown) => String(text ?? '').split(',').filter(id => filesOf(world).has(id))

/** Both the ids and the addresses are joined by commas. */
export const fileUrlsOf = (world: World, ids?: string) =>
  fileIdsIn(world, ids).map(id => filesOf(world).get(id)!.url).join(',')

export function oss({ world, get, post, delete: remove, site }: Sandbox) {
  const files = filesOf(world)

  post('/app/oss/upload', async ({ user, body, origin }) => {
    const file: File | undefined = body.get?.('file')
    if (!file?.size) throw new Refusal('上传文件不能为空')
    // The name's ending wins. Without one, the MIME type decides: "image/png" gives ".png", and an
    // empty type gives ".bin".
    const ending = /\.\w+$/.exec(file.name)?.[0] ?? `.${file.type.split(/[/;]/)[1] ?? 'bin'}`
    const ossId = newId()
    const url = `${origin}/oss/${ossId}${ending}`
    const content = Buffer.from(await file.arrayBuffer())
    files.set(ossId, { ossId, url, originalName: file.name, userId: user.userId, type: file.type, content })
    return { ossId, url, fileName: file.name }
  })
  // Unknown ids are left out, not refused. The owner and the bytes aren't sent.
  get('/app/oss/listByIds/:ids', ({ params }) =>
    params.ids.split(',').flatMap(id => files.get(id) ?? []).map(({ ossId, url, originalName }): OssFile => ({ ossId, url, originalName })))
  remove('/app/oss/:id', ({ user, params }) => {
    if (files.get(params.id)?.userId !== user.userId) throw new Refusal('文件不存在')
    files.delete(params.id)
  })

  site('/oss/', (_request, response, url) => {
    // The lookup ignores the ending: everything from the first dot on is cut off.
    const file = files.get(url.pathname.slice('/oss/'.length).replace(/\..*/, ''))
    if (!file?.content) return response.writeHead(404).end()
    response.setHeader('Content-Type', file.type || 'application/octet-stream')
    // An uploaded file may be a web page. With this header, browsers don't run its scripts.
    response.setHeader('Content-Security-Policy', 'sandbox')
    response.end(file.content)
  })
}
