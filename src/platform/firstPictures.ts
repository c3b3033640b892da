/** Lets the pictures on the screen load before everything else. The app remembers the first pictures of the home for its next start. */
import { envConfig } from '@/envConfig'
import { getStorage, setStorage } from './storage'
import { debounce, wait } from './timers'

function isInView(picture: HTMLImageElement) {
  const { x, y, width, height } = picture.getBoundingClientRect()
  const [across, down] = [(x + width / 2) / innerWidth, (y + height / 2) / innerHeight]
  return across > 0 && across < 1 && down > 0 && down < 1
}

/** Whether a picture has loaded and faded in. */
const isShown = (picture: HTMLImageElement) => picture.complete && !(Number(getComputedStyle(picture).opacity || 1) < 1)

/** Settles when the screen that the user opened last has loaded. */
let openingScreen: Promise<unknown> = Promise.resolve()
export const setOpeningScreen = (screen: Promise<unknown>) => void (openingScreen = screen.catch(() => {}))

/**
 * Settles when the pictures in view have faded in and the code of an opening page has loaded. Waits for the pictures at most `patience` ms.
 */
export async function awaitPictures(patience = 5000) {
  const end = performance.now() + patience
  do await wait(300)
  while (performance.now() < end && [...document.images].some(picture => !isShown(picture) && isInView(picture)))
  await openingScreen
}

let sharedWait: Promise<void> | undefined
/** Like `awaitPictures`, but parts of a page that call it at the same moment get the same promise. */
export function awaitPicturesBatched() {
  if (!sharedWait) {
    sharedWait = awaitPictures()
    setTimeout(() => (sharedWait = undefined))
  }
  return sharedWait
}

export const isAtHome = () => /^(#\/(pages\/home\/home)?)?$/.test(location.hash)

const storageKey = 'firstPictures'
const askedFor = new Set<string>()

/** The pictures of the default home, for the very first start. */
const guestPictures = ['common/logo', ...['theme', 'scan', 'property', 'points', 'call', 'snap', 'government'].map(name => `home/${name}`)]

function load(address: string) {
  askedFor.add(address)
  const picture = new Image()
  picture.src = address
  return new Promise(resolve => (picture.onload = picture.onerror = resolve))
}

export function loadFirstPictures() {
  const known = getStorage(storageKey) || guestPictures.map(name => `${envConfig.IMAGE_PRE_URL}${name}.png`)
  if (Array.isArray(known)) known.forEach(load)
}

const picturesOf = (answer: string) =>
  [...answer.matchAll(/"([^"]+\.(?:jpe?g|png|webp)(?:\?[^"]*)?)"/g)].map(([, address]) => address)

/** Loads the first pictures in an answer before the page shows them. */
export const loadPicturesOf = (answer: string) => picturesOf(answer).slice(0, 10).forEach(load)

/** Loads the new pictures of an answer before the page shows the answer, so that the page has no gaps. Waits at most `patience` ms. */
export async function loadNewPictures(answer: unknown, shown: unknown, patience = 1500) {
  if (!shown) return
  const known = picturesOf(JSON.stringify(shown))
  const fresh = picturesOf(JSON.stringify(answer)).filter(address => !known.includes(address))
  if (fresh.length) await Promise.race([Promise.all(fresh.slice(0, 10).map(load)), wait(patience)])
}

/** Whether this file has begun to load the picture, so that it will show at once or soon. */
export const isPictureRequested = (address: string) => address.startsWith('data:') || askedFor.has(address)

/** Stores the addresses of the pictures that are in view on the home, for the next start. */
export function rememberFirstPictures() {
  const first = new Set<string>()
  const keep = debounce(() => setStorage(storageKey, [...first]))
  function loaded({ target }: Event) {
    if (!isAtHome() || first.size === 30) document.removeEventListener('load', loaded, true)
    else if (target instanceof HTMLImageElement && !target.src.startsWith('data:') && isInView(target)) {
      first.add(target.getAttribute('src')!)
      keep()
    }
  }
  document.addEventListener('load', loaded, true)
}
