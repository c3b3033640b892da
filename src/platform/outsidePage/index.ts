import { defineService, nativePlugin } from '../service'
import { rejectAfter } from '../timers'
import { openFrame } from './frame'
import { openWebView } from './webView'

interface OutsideOptions {
  url: string
  /** The document is a part of one of the app's pages, not a page of its own. */
  embedded?: boolean
  microphone?: boolean
  /** The document may fill the screen and open the browser's dialogs. */
  trusted?: boolean
}

interface OutsideEvents {
  loaded: () => void
  /** `origin` is empty if it isn't known. */
  documentChanged: (origin: string) => void
  title: (title: string) => void
  /** The document wants to go back in its own history, but the app's entries are in its way. Only frames report this. */
  back: (steps: number) => void
  /** The origin comes from the browser, so it can be trusted. */
  message: (message: unknown, origin: string) => void
}

export interface OutsidePage {
  readonly steps: { canBack: boolean, canForward: boolean }
  step?: (by: 1 | -1) => void
  post: (message: object, origin: string) => void
  reload: () => void
  close: () => void
}

export type OpenOutsidePage = (place: HTMLElement, options: OutsideOptions, events: OutsideEvents) => OutsidePage

export const outsidePages = defineService<{ open: OpenOutsidePage }>(async () => {
  const plugin = nativePlugin('OutsidePages')
  if (!plugin) return { open: openFrame }
  await rejectAfter(2000, plugin.closeAll()).catch(error => console.warn('old pages of other sites', error))
  const open = openWebView(plugin)
  return { open: (place, options, events) => (options.embedded ? openFrame : open)(place, options, events) }
})
