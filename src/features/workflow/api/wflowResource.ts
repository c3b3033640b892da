/** The files of forms. Their store answers bare records, and a form keeps them as they come. */
import { postFile } from '@/api/oss'
import { path, request } from '@/api/request'
import { envConfig } from '@/envConfig'
import type { HttpOptions } from '@/platform/http'
import { readJson } from '@/utils/readJson'
import { toServerUrl } from '../formValues'

export interface WflowResource {
  id: string
  name: string
  /** Whole, or a path of the service. */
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

/** Rejects with a `HttpFailure` or, when the store doesn't take the file, with its reason. */
export async function uploadWflowResource(file: File, { isImg = false, isSign = false, onProgress }: ResourceOptions = {}) {
  const fields = { isImg: String(isImg), ...(isSign && { isSign: 'true' }) }
  const { text } = await postFile(`${envConfig.BASE_URL}wflow/res`, file, { fields, onProgress })
  // Its refusals come with the same HTTP status as a stored file.
  const answer = readJson<Partial<WflowResource> & { msg?: string }>(text)
  if (!answer?.id && !answer?.url) throw new Error(answer?.msg || '上传失败')
  return answer as WflowResource
}

/** Tells the store that a file was taken out of its form. */
export const reportRemoval = ({ id }: WflowResource) =>
  request({ url: path`/wflow/res/${id}`, params: { isSign: false }, isQuestion: true, quiet: true })

export const resourceUrl = (id: string, query = '') => toServerUrl(path`wflow/res/${id}`) + query
/** Opens the file under its own name. */
export const namedResourceUrl = ({ id, name }: WflowResource) => resourceUrl(id, path`?name=${name}`)
