/*
 * Turns the names of signs and portraits into the addresses of pictures below `/cdn/`. Each sign
 * is listed under its usual colour, and a name may ask for another one. The functions that build
 * addresses check the name first, so a misspelt one throws at once instead of leading to a broken
 * picture. `addPhotos` also registers the photos as files, for records that refer to files by id.
 */
import type { World } from '../world.ts'
import { addFile } from './oss.ts'

/**
 * List a sign under one colour only. If it stood under two, the later one would win in
 * `usualColours`.
 */
const signs = {
  blue: `
    bathtub bed bridge broom city couch desk dresser fan fish goggles grid-four hand-soap handbag hoodie house-line scan
    security-camera shower sneaker snowflake sparkle spray-bottle swimming-pool t-shirt table thermometer-cold toilet-paper tooth
    umbrella washing-machine watch waves`,
  orange: `
    armchair buildings chair charging-station chat-centered-text clock desktop device-mobile door-open drop elevator fire
    fire-extinguisher flashlight hand-coins house-simple key ladder lamp-pendant laptop lightbulb lightning link lock-key megaphone
    oven paint-roller phone-call pipe pipe-wrench television-simple thermometer-simple toilet toolbox user-focus wall wallet wrench`,
  rose: `
    ambulance baby baby-carriage bandaids cake champagne cherries church envelope-open first-aid flower-lotus flower-tulip gift
    hand-fist hand-heart heart heartbeat hospital lego-smiley pinwheel shopping-bag shopping-cart-simple shrimp siren smiley
    stethoscope student syringe users-three wheelchair wine`,
  green: `
    avocado basketball beach-ball bicycle bone bowl-food bowl-steam bus cactus car-profile carrot cat check-circle cooking-pot
    court-basketball dog engine fork-knife hand hand-waving handshake leaf letter-circle-p mailbox map-pin moped onigiri package
    paw-print person-simple-run ping-pong pint-glass plant potted-plant racquet recycle rug storefront tea-bag tent trash tree
    tree-evergreen truck van`,
  violet: `
    address-book backpack balloon bank barbell binoculars book-open books camera cardholder chat-circle-dots confetti film-slate
    game-controller graduation-cap guitar headphones identification-card mask-happy microphone-stage moon-stars music-notes
    newspaper palette pen-nib person-simple-tai-chi piano-keys puzzle-piece qr-code robot sneaker-move strategy user-check`,
  yellow: `
    acorn bell bookmark-simple bread calendar-check calendar-plus chart-bar check-square cheese clipboard-text coffee coins cookie
    egg file-text flower folders grains jar knife medal note-pencil orange orange-slice printer receipt scissors scroll star
    sun-horizon tag ticket tray trophy`,
  grey: 'folder-open squares-four',
}

export type Colour = keyof typeof signs
/**
 * Turns the lists around, so that "bathtub" leads to "blue". Without `trim`, the line break at the
 * start of a list would produce an empty sign.
 */
const usualColours = new Map(Object.entries(signs).flatMap(([colour, names]) =>
  names.trim().split(/\s+/).map(sign => [sign, colour as Colour])))

/** The name may begin with a colour, such as "blue/car-profile". */
export function parseIconName(name: string) {
  // After reversing, the sign comes first with or without a colour. "rose/car-profile" gives
  // "car-profile" and "rose"; "car-profile" alone gets its usual "green".
  const [sign, colour = usualColours.get(sign)] = name.split('/').reverse()
  // `hasOwn` ignores inherited names, so "toString" doesn't pass as a colour.
  if (!usualColours.has(sign) || !Object.hasOwn(signs, colour!)) {
    throw new Error(`There is no picture of "${name}": take an icon from sandbox/ground/pictures.ts, or add it there`)
  }
  return { sign, colour: colour as Colour }
}

export const portraitNames = ['woman', 'woman-bun', 'woman-curly', 'old-woman', 'girl', 'man', 'man-beard', 'man-curly', 'old-man', 'boy']

/**
 * Portraits have no colours and must match as a whole: "girl" passes, but "blue/girl" throws,
 * since "girl" isn't a sign. For other names only the possible error of `parseIconName` matters,
 * and its result is dropped.
 */
function checkName(name: string) {
  if (!portraitNames.includes(name)) parseIconName(name)
  return name
}

/**
 * A chosen colour stays in the path: "blue/key" gives "/cdn/icon/blue/key.png".
 */
export const iconOf = (name: string) => `/cdn/icon/${checkName(name)}.png`
/** The `seed` changes small details of the drawing. */
export const photoOf = (name: string, size = '640x360', seed = '') => `/cdn/photo/${checkName(name)}.jpg?size=${size}&seed=${seed}`
/**
 * `URLSearchParams` encodes the title and text, so they may contain Chinese characters, spaces or
 * "&".
 */
export const bannerOf = (name: string, title: string, text: string, height = 343) =>
  `/cdn/banner/${checkName(name)}.png?${new URLSearchParams({ title, text, height: String(height) })}`

/** Returns the ids of the photos, joined by commas. */
export const addPhotos = (world: World, ...names: string[]) =>
  names.map((name, index) => addFile(world, photoOf(name, '600x600', String(index)))).join()
