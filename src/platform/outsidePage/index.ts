/** Pages from outside that show inside the app: in a browser in a frame, in a native shell in a web view of their own. */
import { defineService, nativePlugin } from '../service'
import { openFrame } from './frame'
import { openWebView } from './webView'

interface OutsideOptions {
  url: string
  /** The document is only a part of its page, written by the same people. */
  embedded?: boolean
  microphone?: boolean
  /** The document may fill the screen and open the browser's dialogs. */
  trusted?: boolean
}

interface OutsideEvents {
  loaded: () => void
  /** Another document shows now. The origin is empty if it isn't known. */
  arrived: (origin: string) => void
  /** The document's own title. */
  title: (title: string) => void
  /** The document has sent a message. The origin comes from the browser, so it can be trusted. */
  message: (message: unknown, origin: string) => void
}

export interface OutsidePage {
  /** Whether the document's history has steps before or after the present one, if that is known. */
  readonly steps: { canBack: boolean, canForward: boolean }
  /** Goes through the document's history. It is missing in a browser, where the browser's own buttons do that. */
  step?: (by: 1 | -1) => void
  /** Sends a message, but only to a document of this origin. */
  post: (message: object, origin: string) => void
  /** Reloads the present document. */
  reload: () => void
  close: () => void
}

/** Shows the page in this place, for as long as it isn't closed. */
export type OpenOutsidePage = (place: HTMLElement, options: OutsideOptions, events: OutsideEvents) => OutsidePage

export const outsidePages = defineService<{ open: OpenOutsidePage }>(async () => {
  const plugin = nativePlugin('OutsidePages')
  if (!plugin) return { open: openFrame }
  await plugin.closeAll().catch(error => console.warn('old pages of other sites', error))
  const open = openWebView(plugin)
  return { open: (place, options, events) => (options.embedded ? openFrame : open)(place, options, events) }
})
