import type { ShellPlugins } from './contract'
import { pageDialogs, toast } from './dialogs'
import { untilUserReturns } from './lifecycle'
import { previewImages } from './media'
import { nativePlugin } from './service'
import { host, isAndroid, isInWeixin } from './system'

const album = 'Welmo'

/** Only Android needs the id of an album. */
async function findAlbum(plugin: ShellPlugins['Media']) {
  const find = async () => (await plugin.getAlbums()).albums.find(({ name }) => name === album)?.identifier
  return await find() ?? plugin.createAlbum({ name: album }).then(find)
}

/** The phone needs the picture's type, which the server may not have sent. */
const toDataAddress = (picture: Blob) => new Promise<string>((resolve, reject) => {
  const reader = new FileReader()
  reader.onload = () => resolve(String(reader.result))
  reader.onerror = () => reject(reader.error!)
  reader.readAsDataURL(picture.type.startsWith('image/') ? picture : new Blob([picture], { type: 'image/jpeg' }))
})

/** `picture` is an address if the browser doesn't let the app read the picture. */
async function putIntoAlbum(picture: Blob | string, name: string) {
  const plugin = nativePlugin('Media')
  if (!plugin) throw new Error('the shell has no plug-in for the album')
  const albumIdentifier = isAndroid ? await findAlbum(plugin) : undefined
  const path = typeof picture === 'string' ? picture : await toDataAddress(picture)
  await plugin.savePhoto({ path, fileName: name.replace(/\.\w+$/, ''), albumIdentifier })
}

const isDenied = (error: unknown) => Object(error).code === 'accessDenied'

async function saveOnPhone(picture: Blob | string, name: string) {
  const { modal } = pageDialogs()
  const settings = nativePlugin('Permissions')
  try {
    await putIntoAlbum(picture, name)
  } catch (error) {
    if (!isDenied(error) || !settings) throw error
    const { confirm } = await modal({ title: '权限提示', text: '需要您授权保存图片到相册', confirmText: '去授权' })
    if (!confirm) throw error
    await settings.openSettings()
    await untilUserReturns()
    await putIntoAlbum(picture, name)
  }
}

function download(picture: Blob, name: string) {
  const link = Object.assign(document.createElement('a'), { href: URL.createObjectURL(picture), download: name })
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60000)
}

/** Returns true if the picture is saved, or if the user can save it by a long press. */
export async function savePicture(picture: Blob | string, name: string, { saved = '', failed = '保存图片失败' } = {}) {
  try {
    if (host === 'app') await saveOnPhone(picture, name)
    else if (isInWeixin || typeof picture === 'string') {
      // The app can't save this picture, but WeChat or the browser offers to save it after a long press.
      void previewImages([typeof picture === 'string' ? picture : await toDataAddress(picture)])
      toast('长按图片，保存到手机')
      return true
    } else download(picture, name)
    toast({ text: saved || (host === 'app' ? '图片已保存到相册' : '图片已开始下载'), icon: 'success' })
    return true
  } catch (error) {
    console.warn('a picture isn\'t saved', error)
    toast(isDenied(error) ? '授权失败，无法保存图片' : failed)
    return false
  }
}
