import { envConfig } from '@/envConfig'
import { firstGiven } from '@/utils/shapes'
import { path, quietly, request } from './request'

/** What the service says of any call that went well. */
const success = '操作成功'

/** A value of the service's configuration, which comes in the message where there are no data; rejects when there is none. */
export async function getConfigKey(key: string) {
  const { data, msg } = await request<string | undefined>({ url: path`/app/config/configKey/${key}`, isQuestion: true })
  return String(firstGiven(data, msg === success ? '' : msg) ?? '').trim()
}

/** Customer service's number: the deployment's own, where the service names no other. */
export async function findHotline() {
  try {
    return await quietly(() => getConfigKey('service.hotline')) || envConfig.SERVICE_HOTLINE
  } catch (error) {
    console.warn('获取客服热线失败', error)
    return envConfig.SERVICE_HOTLINE
  }
}
