/** The server answers without the usual `code` and `data`. */
import { postFile } from '@/api/oss'
import { path, request } from '@/api/request'
import { envConfig } from '@/envConfig'
import type { HttpOptions } from '@/platform/http'
import { readJson } from '@/utils/readJson'
import { toServerUrl } from '../formValues'

export interface WflowResource {
  id: string
  name: string
  /** A whole address, or a path on the server. */
  url?: string
  isImage?: boolean
  /** In bytes. */
  size?: number
}

interface ResourceOptions {
  isImg?: boolean
  isSign?: boolean
  onProgress?: HttpOptions['onProgress']
}

export async function uploadWflowResource(file: File, { isImg = false, isSign = false, onProgress }: ResourceOptions = {}) {
  const fields = { isImg: String(isImg), ...(isSign && { isSign: 'true' }) }
  const { text } = await postFile(`${envConfig.BASE_URL}wflow/res`, file, { fields, onProgress })
  // The HTTP status is 200 even if the server refuses the file, so the content of the answer decides.
  const answer = readJson<Partial<WflowResource> & { msg?: string }>(text)
  if (!answer?.id && !answer?.url) throw new Error(answer?.msg || '上传失败')
  return answer as WflowResource
}

/** The server expects a GET call when the user removes a file. */
export const reportRemoval = ({ id }: WflowResource) =>
  request({ url: path`/wflow/res/${id}`, params: { isSign: false }, isReadOnly: true, quiet: true })

export const resourceUrl = (id: string, query = '') => toServerUrl(path`wflow/res/${id}`) + query
export const namedResourceUrl = ({ id, name }: WflowResource) => resourceUrl(id, path`?name=${name}`)
