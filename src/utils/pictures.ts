/*
 * Builds file addresses by putting a configured prefix before a path, and tells pictures from
 * videos by the endings that occur in an address.
 */
import { envConfig } from '@/envConfig'

export const getAppFileUrl = (path: string) => import.meta.env.BASE_URL + path
/**
 * An empty path stays empty instead of becoming the bare prefix.
 */
export const getImageUrl = (path: string) => path && envConfig.IMAGE_PRE_URL + path
export const getMallImageUrl = (path: string) => path && envConfig.MALL_IMAGE_PRE_URL + path

const imageEndings = ['.jpg', '.jpeg', '.png', '.gif', '.bmp', '.webp', '.svg', '.ico']
const videoEndings = ['.mp4', '.avi', '.mov', '.wmv', '.flv', '.webm', '.mkv', '.m4v']

export function getMediaType(address: unknown): 'image' | 'video' | 'unknown' {
  const text = typeof address === 'string' ? address.toLowerCase() : ''
  if (imageEndings.some(ending => text.includes(ending))) return 'image'
  return videoEndings.some(ending => text.includes(ending)) ? 'video' : 'unknown'
}
