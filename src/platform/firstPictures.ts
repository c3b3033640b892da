/** Lets the pictures on the screen load before everything else. */
import { envConfig } from '@/envConfig'
import { getStorage, setStorage } from './storage'
import { debounce, wait } from './timers'

/**
 * The picture's centre decides. With `innerWidth` 400, a picture at x = 350 that is 120 wide has
 * its centre at 410 / 400, so it is out of view.
 */
function isInView(picture: HTMLImageElement) {
  const { x, y, width, height } = picture.getBoundingClientRect()
  const [across, down] = [(x + width / 2) / innerWidth, (y + height / 2) / innerHeight]
  return across > 0 && across < 1 && down > 0 && down < 1
}

const isShown = (picture: HTMLImageElement) => picture.complete && !(Number(getComputedStyle(picture).opacity || 1) < 1)

let openingScreen: Promise<unknown> = Promise.resolve()
/**
 * A failed opening screen counts as finished, so `awaitPictures` doesn't reject because of it.
 */
export const setOpeningScreen = (screen: Promise<unknown>) => void (openingScreen = screen.catch(() => {}))

/** Waits until the pictures on the screen have loaded, but at most `patience` ms. */
export async function awaitPictures(patience = 5000) {
  // The first check comes after 300 ms, so that pictures can get into the page. The limit covers
  // only the pictures; the opening screen may take longer.
  const end = performance.now() + patience
  do await wait(300)
  while (performance.now() < end && [...document.images].some(picture => !isShown(picture) && isInView(picture)))
  await openingScreen
}

let sharedWait: Promise<void> | undefined
/**
 * Calls in the same turn share one wait. The timer then clears it, so a later call looks at the
 * pictures afresh.
 */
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

const guestPictures = ['common/logo', ...['theme', 'scan', 'property', 'points', 'call', 'snap', 'government'].map(name => `home/${name}`)]

function load(address: string) {
  askedFor.add(address)
  const picture = new Image()
  picture.src = address
  // An error resolves too, so that one broken picture doesn't hold up `Promise.all` in
  // `loadNewPictures`.
  return new Promise(resolve => (picture.onload = picture.onerror = resolve))
}

export function loadFirstPictures() {
  const known = getStorage(storageKey) || guestPictures.map(name => `${envConfig.IMAGE_PRE_URL}${name}.png`)
  if (Array.isArray(known)) known.forEach(load)
}

const picturesOf = (answer: string) =>
  [...answer.matchAll(/"([^"]+\.(?:jpe?g|png|webp)(?:\?[^"]*)?)"/g)].map(([, address]) => address)

export const loadPicturesOf = (answer: string) => picturesOf(answer).slice(0, 10).forEach(load)

/**
 * Waits only if something is shown already and the answer brings pictures that it lacks. At most
 * ten are loaded, and `patience` limits the wait, not the loading.
 */
export async function loadNewPictures(answer: unknown, shown: unknown, patience = 1500) {
  if (!shown) return
  const known = picturesOf(JSON.stringify(shown))
  const fresh = picturesOf(JSON.stringify(answer)).filter(address => !known.includes(address))
  if (fresh.length) await Promise.race([Promise.all(fresh.slice(0, 10).map(load)), wait(patience)])
}

export const isPictureRequested = (address: string) => address.startsWith('data:') || askedFor.has(address)

export function rememberFirstPictures() {
  const first = new Set<string>()
  const keep = debounce(() => setStorage(storageKey, [...first]))
  function loaded({ target }: Event) {
    // Recording ends for good when a picture loads away from the home page or 30 addresses are
    // known.
    if (!isAtHome() || first.size === 30) document.removeEventListener('load', loaded, true)
    else if (target instanceof HTMLImageElement && !target.src.startsWith('data:') && isInView(target)) {
      // The attribute keeps the address as written, whereas `src` would give the full one.
      first.add(target.getAttribute('src')!)
      keep()
    }
  }
  // `load` events don't bubble, so the document gets them only while capturing.
  document.addEventListener('load', loaded, true)
}
