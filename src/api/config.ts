import { envConfig } from '@/envConfig'
import { firstGiven } from '@/utils/shapes'
import { path, quietly, request } from './request'

/** The service sends this message with every success. */
const success = '操作成功'

/** Returns a value of the service's configuration. Some services send it as the message. Rejects if there is none. */
export async function getConfigKey(key: string) {
  const { data, msg } = await request<string | undefined>({ url: path`/app/config/configKey/${key}`, isQuestion: true })
  return String(firstGiven(data, msg === success ? '' : msg) ?? '').trim()
}

/** Returns the number of customer service. If the service names none, it is the one in the app's settings. */
export async function findHotline() {
  try {
    return await quietly(() => getConfigKey('service.hotline')) || envConfig.SERVICE_HOTLINE
  } catch (error) {
    console.warn('获取客服热线失败', error)
    return envConfig.SERVICE_HOTLINE
  }
}
