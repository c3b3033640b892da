/** The pictures in view come first: what nobody sees yet waits for them, and the home's next start asks for them at once. */
import { envConfig } from '@/envConfig'
import { getStorage, setStorage } from './storage'
import { debounce, wait } from './timers'

function isInView(picture: HTMLImageElement) {
  const { x, y, width, height } = picture.getBoundingClientRect()
  const [across, down] = [(x + width / 2) / innerWidth, (y + height / 2) / innerHeight]
  return across > 0 && across < 1 && down > 0 && down < 1
}

/** One that has come still has to be drawn and to fade in: what starts sooner holds that up. */
const isShown = (picture: HTMLImageElement) => picture.complete && !(Number(getComputedStyle(picture).opacity || 1) < 1)

/** The screen that was asked for last: whoever has tapped waits for it. */
let wanted: Promise<unknown> = Promise.resolve()
export const comesFirst = (screen: Promise<unknown>) => void (wanted = screen.catch(() => {}))

/** Settles when they show, after some seconds at the latest, and no page that the user has tapped is still on its way. */
export async function picturesInView(patience = 5000) {
  const end = performance.now() + patience
  do await wait(300)
  while (performance.now() < end && [...document.images].some(picture => !isShown(picture) && isInView(picture)))
  await wanted
}

let together: Promise<void> | undefined
/** The same for what waits by itself: all that a page shows at once asks once. */
export function afterPicturesInView() {
  if (!together) {
    together = picturesInView()
    setTimeout(() => (together = undefined))
  }
  return together
}

export const isAtHome = () => /^(#\/(pages\/home\/home)?)?$/.test(location.hash)

const storageKey = 'firstPictures'
const askedFor = new Set<string>()

/** Those of the built-in home, with which the first start ever begins. */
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

/** Those that an answer names, before there is anything to show them in. */
export const loadPicturesOf = (answer: string) => picturesOf(answer).slice(0, 10).forEach(load)

/** Those that an answer names and the shown one doesn't. Without them, what takes its place would leave blanks for a while. */
export async function loadNewPictures(answer: unknown, shown: unknown, patience = 1500) {
  if (!shown) return
  const known = picturesOf(JSON.stringify(shown))
  const fresh = picturesOf(JSON.stringify(answer)).filter(address => !known.includes(address))
  if (fresh.length) await Promise.race([Promise.all(fresh.slice(0, 10).map(load)), wait(patience)])
}

/** Such a picture is here or will be in a moment. */
export const isAtHand = (address: string) => address.startsWith('data:') || askedFor.has(address)

/** Notes what loads in view until another page opens. */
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
