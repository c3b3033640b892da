import { envConfig } from '@/envConfig'
import { firstGiven } from '@/utils/shapes'
import { path, quietly, request } from './request'

/** A value of the service's configuration, which is the answer's data or, without any, its message; rejects when there is none. */
export async function getConfigKey(key: string) {
  const { data, msg } = await request<string | undefined>({ url: path`/app/config/configKey/${key}` })
  return String(firstGiven(data, msg) ?? '').trim()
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
