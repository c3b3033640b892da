/** A record has the ids of its files in one text, joined by commas. */
import { envConfig } from '@/envConfig'
import { toast } from '@/platform/dialogs'
import { http, type HttpFailure, type HttpOptions, type HttpReply } from '@/platform/http'
import { compressImage, readFile, RefusedPicture } from '@/platform/media'
import { readAnswer } from '@/utils/answer'
import { parseJson } from '@/utils/parseJson'
import { readJson } from '@/utils/readJson'
import { ApiError, createCancelError, failureKinds, isCancelledCall, quietly } from './failures'
import { reloadWhenReachable } from './losses'
import { path, request, requestList } from './request'
import { askToSignIn, token, whileSignedIn } from './token'

export interface UploadResult {
  url: string
  ossId: string
}

export interface OssFile extends UploadResult {
  originalName?: string
}

interface UploadOptions {
  /** If this is false, the caller itself tells the user when the connection is lost. */
  showFailToast?: boolean
  onProgress?: HttpOptions['onProgress']
}

const uploadUrl = envConfig.UPLOAD_URL || `${envConfig.BASE_URL.replace(/\/+$/, '')}/app/oss/upload`

interface PostOptions extends Pick<UploadOptions, 'onProgress'> {
  fields?: Record<string, string>
}

export async function postFile(url: string, file: Blob, { fields = {}, onProgress }: PostOptions) {
  const data = new FormData()
  data.append('file', file)
  for (const [name, value] of Object.entries(fields)) data.append(name, value)
  const { value: ownToken } = token
  const headers = { [envConfig.TOKEN_NAME]: envConfig.TOKEN_PREFIX + ownToken }
  const reply = await whileSignedIn(http({ url, method: 'POST', headers, data, onProgress }))
  if (Number(readJson<{ code: unknown }>(reply.text)?.code) !== 401) return reply
  askToSignIn(ownToken)
  throw createCancelError()
}

const lostText = '上传文件失败，请检查网络'
const formatText = '上传响应格式错误'

/** The file can be sent again when the server can be reached. */
function createLoss(cause: unknown, msg = lostText) {
  reloadWhenReachable()
  return new ApiError({ code: failureKinds.unanswered, msg }, { cause })
}

/**
 * Makes a picture ready to be sent. Also use the result for further tries, because the phone may delete the photo. If nobody could see the
 * picture, the user reads why, and this returns nothing. If the picture doesn't load, or a part of the app that it needs, this fails like
 * an upload without a network.
 */
export async function preparePicture(file: File, isStillNeeded?: () => boolean) {
  try {
    return await compressImage(file, isStillNeeded)
  } catch (error) {
    if (error instanceof RefusedPicture) return void toast(error.message)
    throw createLoss(error)
  }
}

/** If the server refuses the file, the caller has to tell the user. */
export async function uploadToOss(file: Blob | string, { showFailToast, onProgress }: UploadOptions = {}) {
  const reply = await postFile(uploadUrl, typeof file === 'string' ? await readFile(file) : file, { onProgress })
    .catch((failure: HttpFailure & Partial<ApiError>) => {
      console.error('上传文件失败', failure.errMsg)
      if (isCancelledCall(failure)) throw failure
      if (showFailToast !== false) toast(lostText)
      throw createLoss(failure)
    })
  return readResult(reply)
}

function readResult(reply: HttpReply): UploadResult {
  const { code, msg, data } = parse(reply.text)
  // An answer without a code comes from a proxy. With 413, it says that the file is too large.
  if (code === undefined && reply.status !== 413) throw createLoss(reply, formatText)
  if (code !== undefined && Number(code) !== 200) throw new Error(msg || '上传失败')
  if (!data) throw new Error(formatText)
  return { url: data.url, ossId: data.ossId }
}

function parse(text: string): { code?: string, msg?: string, data?: UploadResult } {
  try {
    return readAnswer(parseJson(text)) ?? {}
  } catch (error) {
    console.error('解析上传响应失败:', error)
    return {}
  }
}

export const listOssByIds = (ids: string) =>
  requestList<OssFile>({ url: `/app/oss/listByIds/${ids.split(',').map(encodeURIComponent).join(',')}` })

/** Lists show without the missing pictures, and load again by themselves, so a failure shows no message. */
export async function findFileUrls(ids: (string | undefined)[]) {
  const uniqueIds = [...new Set(ids.filter(Boolean))]
  const files = uniqueIds.length ? await quietly(() => listOssByIds(uniqueIds.join(','))).catch(() => []) : []
  return new Map(files.map(({ ossId, url }) => [ossId, url]))
}

export const deleteOss = (id: string) => request({ url: path`/app/oss/${id}`, method: 'delete' })
