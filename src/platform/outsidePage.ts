/**
 * A page from outside that shows inside the app. The browser itself says where a message comes from, and brings an answer
 * only to a page of that origin: one that has moved on meanwhile gets nothing.
 */
interface OutsidePage {
  post: (message: object, origin: string) => void
  stop: () => void
}

type Frame = () => HTMLIFrameElement | null | undefined

export function listenToFrame(frame: Frame, hear: (message: unknown, origin: string) => void): OutsidePage {
  const listen = ({ source, origin, data }: MessageEvent) => {
    // "null" is a document that belongs to nobody.
    if (source && source === frame()?.contentWindow && origin !== 'null') hear(data, origin)
  }
  window.addEventListener('message', listen)
  return {
    post: (message, origin) => frame()?.contentWindow?.postMessage(message, origin),
    stop: () => window.removeEventListener('message', listen),
  }
}
