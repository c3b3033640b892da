/**
 * Uploads the files of forms. The server's answer is only the record of the file, without `code` and `data` around it. The form stores this
 * record unchanged.
 */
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

/** Uploads a file. If the call fails, this rejects with an `HttpFailure`. If the server refuses the file, it rejects with the reason. */
export async function uploadWflowResource(file: File, { isImg = false, isSign = false, onProgress }: ResourceOptions = {}) {
  const fields = { isImg: String(isImg), ...(isSign && { isSign: 'true' }) }
  const { text } = await postFile(`${envConfig.BASE_URL}wflow/res`, file, { fields, onProgress })
  // A refusal also has the HTTP status 200. So only the content of the answer shows whether the server has stored the file.
  const answer = readJson<Partial<WflowResource> & { msg?: string }>(text)
  if (!answer?.id && !answer?.url) throw new Error(answer?.msg || '上传失败')
  return answer as WflowResource
}

/** Tells the server that the user has removed a file from a form. The server expects a GET call for this. */
export const reportRemoval = ({ id }: WflowResource) =>
  request({ url: path`/wflow/res/${id}`, params: { isSign: false }, isReadOnly: true, quiet: true })

export const resourceUrl = (id: string, query = '') => toServerUrl(path`wflow/res/${id}`) + query
/** Returns the address of a file. It contains the name of the file, so that the browser saves it under that name. */
export const namedResourceUrl = ({ id, name }: WflowResource) => resourceUrl(id, path`?name=${name}`)
