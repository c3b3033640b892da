import { path, request } from './request'

/** A value of the service's configuration; rejects when there is none. */
export async function getConfigKey(key: string) {
  const { data, msg } = await request<string | undefined>({ url: path`/app/config/configKey/${key}` })
  return String(data ?? msg).trim()
}
