import { envConfig } from '@/envConfig'
import { firstGiven } from '@/utils/shapes'
import { quietly } from './failures'
import { path, request } from './request'

/** The server sends this message with every success. */
const success = '操作成功'

/** Some servers send the value in `msg`, others in `data`. */
export async function getConfigKey(key: string) {
  const { data, msg } = await request<string | undefined>({ url: path`/app/config/configKey/${key}`, isReadOnly: true })
  return String(firstGiven(data, msg === success ? '' : msg) ?? '').trim()
}

export async function findHotline() {
  try {
    return await quietly(() => getConfigKey('service.hotline')) || envConfig.SERVICE_HOTLINE
  } catch (error) {
    console.warn('获取客服热线失败', error)
    return envConfig.SERVICE_HOTLINE
  }
}
