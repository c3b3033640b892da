/** The answer to an upload is the record itself, without `code` and `data`. */
import { randomUUID } from 'node:crypto'
import type { WflowResource } from '../../../src/features/workflow/api/wflowResource.ts'
import { Refusal, type Sandbox } from '../../http.ts'
import { perWorld } from '../../world.ts'

interface Stored extends WflowResource { type: string, content: Buffer }
const resourcesOf = perWorld(() => new Map<string, Stored>())

export function processFiles({ world, get, post }: Sandbox) {
  const resources = resourcesOf(world)

  post('/wflow/res', async ({ user, body }) => {
    const file: File | undefined = user && body.get?.('file')
    if (!file?.size) throw new Refusal('上传文件不能为空')
    const id = randomUUID()
    const stored: WflowResource = { id, name: file.name, url: `/wflow/res/${id}`, isImage: body.get('isImg') === 'true', size: file.size }
    resources.set(id, { ...stored, type: file.type, content: Buffer.from(await file.arrayBuffer()) })
    return Response.json(stored)
  })

  // Users needn't sign in to load a file, because the browser loads pictures without a token. Nobody can guess a file's id.
  get('/wflow/res/:id', ({ params }) => {
    const file = resources.get(params.id)
    if (!file) throw new Refusal('文件不存在', 404)
    // Only pictures keep their type, because a browser could open other files as pages of this site and run their scripts.
    const type = /^image\/(png|jpeg|gif|webp)$/.test(file.type) ? file.type : 'application/octet-stream'
    return new Response(new Uint8Array(file.content), { headers: { 'Content-Type': type } })
  })
}
