/** Shows outside pages inside the app, with a frame in a browser and with a second web view in a native shell. */
import { defineService, nativePlugin } from '../service'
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
  /** The outside page now shows another document. `origin` is empty if it isn't known. */
  documentChanged: (origin: string) => void
  /** The document's own title. */
  title: (title: string) => void
  /** The document has sent a message. The origin comes from the browser, so it can be trusted. */
  message: (message: unknown, origin: string) => void
}

export interface OutsidePage {
  /** Whether the document's history has steps before or after the present one, if that is known. */
  readonly steps: { canBack: boolean, canForward: boolean }
  /** Moves through the document's history. In a browser this method is missing, because the browser has its own buttons. */
  step?: (by: 1 | -1) => void
  /** Sends a message, but only to a document of this origin. */
  post: (message: object, origin: string) => void
  /** Reloads the present document. */
  reload: () => void
  close: () => void
}

/** Shows an outside page inside the element `place` until it is closed. */
export type OpenOutsidePage = (place: HTMLElement, options: OutsideOptions, events: OutsideEvents) => OutsidePage

export const outsidePages = defineService<{ open: OpenOutsidePage }>(async () => {
  const plugin = nativePlugin('OutsidePages')
  if (!plugin) return { open: openFrame }
  await plugin.closeAll().catch(error => console.warn('old pages of other sites', error))
  const open = openWebView(plugin)
  return { open: (place, options, events) => (options.embedded ? openFrame : open)(place, options, events) }
})
