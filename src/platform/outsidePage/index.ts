/** Pages from outside that show inside the app: in a browser in a frame, in a native shell in a web view of their own. */
import { defineService, nativePlugin } from '../service'
import { openFrame } from './frame'
import { openWebView } from './webView'

interface OutsideOptions {
  url: string
  /** It is only a part of its page, and comes from whoever has written that. */
  embedded?: boolean
  microphone?: boolean
  /** It may hide the whole app, by filling the screen, and hold it up by the browser's own dialogs. */
  trusted?: boolean
}

interface OutsideEvents {
  /** A document has come. */
  loaded: () => void
  /** Another document shows now, of this origin; of none if nobody can tell whose it is. */
  arrived: (origin: string) => void
  /** The document's own title. */
  title: (title: string) => void
  /** The document says something; its origin is the browser's word, not its own. */
  message: (message: unknown, origin: string) => void
}

export interface OutsidePage {
  /** Where the document stands in its own history, as far as that is known. */
  readonly steps: { canBack: boolean, canForward: boolean }
  /** Goes through that history. Missing in a browser, whose own way back leads through it. */
  step?: (by: 1 | -1) => void
  /** Reaches only a document of this origin: one that has moved on meanwhile hears nothing. */
  post: (message: object, origin: string) => void
  /** Loads anew what shows. */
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
