/**
 * Drawings that stand for photos: homes, food, people, work and what lies out of doors. All keep to five calm grounds that go
 * together, and the same name and seed always give the same picture.
 */

/** A thing of the icon set, at a place and in a size. */
export type Place = (name: string, x: number, y: number, size: number, more?: string) => string

/**
 * Three shades of one colour, from light to strong. Scenes also borrow the deep shade of other
 * grounds for sofas and blankets, so a new colour here shows in more than one kind of picture.
 */
interface Ground { wall: string, soft: string, deep: string }
/**
 * drawPhoto picks from these keys by position with pick(0, 5), so that 5 has to change together
 * with the number of grounds.
 */
const grounds: Record<'cream' | 'sage' | 'sky' | 'blush' | 'lilac', Ground> = {
  cream: { wall: '#fdf2e3', soft: '#fbe2c3', deep: '#f0c48c' },
  sage: { wall: '#ebf3e8', soft: '#d5e7ce', deep: '#a9cb9d' },
  sky: { wall: '#e7f1f9', soft: '#cfe3f2', deep: '#9fc6e2' },
  blush: { wall: '#fbebe6', soft: '#f6d6cc', deep: '#e8a996' },
  lilac: { wall: '#f0ecf7', soft: '#dfd6ee', deep: '#bba9da' },
}

interface Scene {
  place: Place
  name: string
  width: number
  height: number
  ground: Ground
  /** A number below `end`, another one for each `salt`. */
  pick: (salt: number, end: number) => number
}

const wood = '#d9b48a'
const block = (x: number, y: number, width: number, height: number, fill: string, round = 0, more = '') =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${round}" fill="${fill}" ${more}/>`
const disc = (x: number, y: number, r: number, fill: string, more = '') => `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}" ${more}/>`
/**
 * A flat ellipse, a ninth as high as it is wide. SVG paints in the order of the text, so it has to
 * come before the thing that stands on it.
 */
const shadow = (x: number, y: number, r: number) => `<ellipse cx="${x}" cy="${y}" rx="${r}" ry="${r / 9}" fill="#5b4a3a" opacity=".13"/>`
/** Draws on a board of this size, which fills the picture and is cut at its edges. */
const board = ({ width, height }: Scene, [w, h]: [number, number], body: string) => {
  // The larger factor makes the board cover the picture. An 800 × 600 board in a 600 × 600 picture
  // has the factors 0.75 and 1, so it keeps its size and loses 100 units on the left and right.
  // What matters in a scene therefore belongs near the middle.
  const scale = Math.max(width / w, height / h)
  return `<g transform="translate(${(width - w * scale) / 2} ${(height - h * scale) / 2}) scale(${scale})">${body}</g>`
}

/**
 * The path is the green behind the glass. Its curves end at x + width - 9, the right edge of the
 * glass, and v53 leads down to y + height - 9, its lower edge. The bar and the sill come last,
 * over the glass.
 */
const pane = (x: number, y: number, width: number, height: number) => block(x, y, width, height, '#fff', 10)
  + block(x + 9, y + 9, width - 18, height - 18, '#cfe6f5', 4) + `<path d="M${x + 9} ${y + height - 40}q${width / 4} -34 ${width / 2} -12t${width / 2 - 18} -10v53H${x + 9}z" fill="#b9d9a8"/>`
  + block(x + width / 2 - 4, y, 8, height, '#fff') + block(x - 10, y + height, width + 20, 10, '#fff', 5)
/**
 * Fits only boards of 800 × 600, as it fills them from 430 down. It has to follow the wall, which
 * would cover it, and precede the furniture.
 */
const floorOf = (ground: Ground) => block(0, 430, 800, 170, wood) + block(0, 430, 800, 7, '#fff', 0, 'opacity=".55"')
  + [60, 120].map(line => block(0, 430 + line, 800, 3, '#c79f72', 0, 'opacity=".5"')).join('') + `<ellipse cx="400" cy="535" rx="270" ry="42" fill="${ground.soft}"/>`
const frame = (x: number, y: number, ground: Ground) => block(x, y, 92, 112, '#fff', 6) + block(x + 10, y + 10, 72, 92, ground.deep, 3, 'opacity=".55"') + disc(x + 46, y + 50, 18, '#fff', 'opacity=".8"')
/**
 * The point is the middle of the shade's upper edge, and the foot ends 273 below: a lamp at 178
 * stands at 451, on the floor.
 */
const lamp = (x: number, y: number) => block(x - 4, y + 70, 8, 200, '#8c7a66') + block(x - 34, y + 264, 68, 9, '#8c7a66', 4) + `<path d="M${x - 30} ${y}h60l22 78h-104z" fill="#ffdf9e"/>`
/**
 * The point is where the leaves meet. Each leaf is centred 62 above it with a radius of 62, so its
 * lower tip lies on the point and it turns around that. The pot is drawn later and hides the tips.
 */
const plant = (x: number, y: number) => ['-32', '-12', '10', '30'].map(turn => `<ellipse cx="${x}" cy="${y - 62}" rx="15" ry="62" fill="${Number(turn) % 20 ? '#7fae74' : '#94c188'}" transform="rotate(${turn} ${x} ${y})"/>`).join('')
  + `<path d="M${x - 30} ${y - 6}h60l-9 62h-42z" fill="#d98f6c"/>`

function livingRoom(scene: Scene) {
  const { ground, pick } = scene
  // The window hangs at left. Nothing is drawn at right; it only tells which side is free, so that
  // the lamp goes there and the plant to the window's side.
  const [left, right] = pick(1, 2) ? [96, 640] : [548, 160]
  const sofa = [grounds.sage, grounds.blush, grounds.sky, grounds.cream][pick(2, 4)].deep
  // Painted from back to front: wall, window, floor, lamp and plant, then the sofa with its
  // cushions. The sofa is symmetrical around 400, the middle of the board, so its parts have to
  // move together.
  return board(scene, [800, 600], block(0, 0, 800, 600, ground.wall) + pane(left, 80, 170, 190) + frame(352, 110, ground) + floorOf(ground)
    + lamp(right < 400 ? 96 : 720, 178) + plant(right < 400 ? 716 : 84, 420)
    + shadow(400, 498, 200) + block(216, 292, 368, 130, sofa, 34) + block(190, 340, 70, 140, sofa, 28) + block(540, 340, 70, 140, sofa, 28)
    + block(236, 386, 328, 88, sofa, 18, 'style="filter:brightness(1.08)"') + block(398, 392, 4, 76, '#fff', 0, 'opacity=".4"')
    + block(268, 322, 78, 74, '#fff', 18, 'opacity=".85" transform="rotate(-8 300 360)"') + block(462, 322, 74, 74, ground.soft, 18, 'transform="rotate(9 500 360)"')
    + block(226, 474, 16, 24, '#8c6d4e') + block(558, 474, 16, 24, '#8c6d4e'))
}

function bedroom(scene: Scene) {
  const { ground, pick } = scene
  const blanket = [grounds.sky, grounds.lilac, grounds.blush][pick(2, 3)].deep
  // The window fits on either side, because its sill ends at 274 and the lamp on the bedside table
  // starts at 312.
  return board(scene, [800, 600], block(0, 0, 800, 600, ground.wall) + pane(pick(1, 2) ? 70 : 560, 84, 170, 180) + floorOf(ground)
    + shadow(400, 520, 250) + block(196, 236, 408, 200, '#c89a6c', 26) + block(176, 372, 448, 120, '#fff', 22)
    + block(232, 326, 140, 72, '#fff', 22) + block(428, 326, 140, 72, '#fff', 22) + block(232, 388, 140, 8, ground.soft, 4) + block(428, 388, 140, 8, ground.soft, 4)
    + block(168, 410, 464, 98, blanket, 24) + block(168, 410, 464, 22, '#fff', 11, 'opacity=".5"') + block(190, 502, 18, 22, '#8c6d4e') + block(592, 502, 18, 22, '#8c6d4e')
    + block(662, 398, 86, 84, '#c89a6c', 8) + disc(705, 440, 5, '#8c6d4e') + block(701, 356, 8, 42, '#8c7a66') + '<path d="M680 312h50l14 48h-78z" fill="#ffdf9e"/>')
}

/**
 * The point is the foot of the trunk. The crown reaches 1.06 times size above it, so a tree of 150
 * is 159 high.
 */
const tree = (x: number, y: number, size: number) => block(x - size / 12, y - size / 2, size / 6, size / 2, '#a27c56', size / 20)
  + disc(x, y - size * 0.72, size * 0.34, '#8fbd80') + disc(x - size * 0.2, y - size * 0.52, size * 0.24, '#9cc98d') + disc(x + size * 0.2, y - size * 0.54, size * 0.24, '#83b274')

/** A community on a fine day: one tall house before others, with more or fewer floors. */
function community(scene: Scene) {
  const { ground, pick } = scene
  const tower = (x: number, floors: number, columns: number, wall: string, roof: string) => {
    // Towers grow upwards from a common base: 7 floors put the top at 120, 5 columns make the
    // house 288 wide.
    const [width, top] = [columns * 52 + 28, 470 - floors * 50]
    const windows = [...Array(floors * columns).keys()].map((index) => {
      const [column, floor] = [index % columns, Math.floor(index / columns)]
      // One window in five is lit, where the sum is divisible by 5. pick(3, 5) gives the same
      // number for all windows of a picture and only shifts them: with 1, the windows 2, 7 and 12
      // are lit.
      return block(x + 18 + column * 52, top + 20 + floor * 50, 34, 28, (index * 7 + pick(3, 5)) % 5 ? '#d6e9f5' : '#ffe3a3', 4) + block(x + 14 + column * 52, top + 48 + floor * 50, 42, 5, '#fff', 2)
    }).join('')
    return block(x, top, width, 480 - top, wall, 10) + block(x - 8, top - 12, width + 16, 16, roof, 6) + windows
  }
  const colours = [['#f7dcc4', '#d98f6c'], ['#e9e4d6', '#a98f6e'], ['#f3d9d0', '#c97f6b'], ['#dfe8ea', '#7f9aa3']]
  const [wall, roof] = colours[pick(1, colours.length)]
  // Gives 5 to 7 floors, so the lower neighbours still have at least 3.
  const floors = 5 + pick(2, 3)
  // The houses span 72 to 256, 262 to 550 and 560 to 744, so another column would make them
  // overlap. The grass comes after them and covers their base.
  return board(scene, [800, 600], block(0, 0, 800, 600, '#e3f0f9') + disc(120 + pick(5, 560), 96, 44, '#ffd98a') + disc(610, 130, 30, '#fff', 'opacity=".8"') + disc(650, 120, 40, '#fff', 'opacity=".8"') + disc(694, 132, 28, '#fff', 'opacity=".8"')
    + tower(72, floors - 2, 3, '#edeef2', '#b9bfca') + tower(560, floors - 1, 3, '#edeef2', '#b9bfca') + tower(262, floors, 5, wall, roof)
    + block(0, 468, 800, 132, '#b7d8a2') + `<path d="M368 600l34-132h24l34 132z" fill="${ground.wall}"/>` + block(386, 424, 56, 46, '#8c6d4e', 6) + block(410, 424, 4, 46, '#fff', 0, 'opacity=".6"')
    + tree(210, 500, 150) + tree(606, 506, 170) + tree(90, 524, 120) + tree(730, 520, 110))
}

/** On a plate, on a table that is laid. */
function meal(scene: Scene) {
  const { ground, place, name, pick } = scene
  const cloth = [...Array(9).keys()].map(stripe => block(stripe * 90, 0, 38, 600, '#fff', 0, 'opacity=".35"')).join('')
  // place takes the upper left corner: 262 plus half of 276 is 400, the middle of the plate. The
  // plate ends at 174 and 626 and stays whole in a square picture, while the small dish at the
  // side is cut.
  return board(scene, [800, 600], block(0, 0, 800, 600, ground.soft) + cloth
    + disc(400, 318, 226, '#5b4a3a', 'opacity=".1"') + disc(400, 300, 226, '#fff') + disc(400, 300, 168, ground.wall)
    + place(name, 262, 156, 276)
    + `<g transform="rotate(${pick(1, 2) ? 14 : 8} 690 300)">${block(676, 110, 11, 380, '#b98a5c', 5)}${block(700, 110, 11, 380, '#c99a6b', 5)}</g>`
    + disc(110, 150, 62, '#fff') + disc(110, 150, 46, ['#c7dca5', '#e9c48a', '#d8ead0'][pick(2, 3)]))
}

/** A portrait: the face, and shoulders in a colour of the person's own. Those with a trade bring theirs along. */
function portrait(scene: Scene) {
  const { ground, place, name, pick } = scene
  const shirt = ['#f0a868', '#8fb8d8', '#93bf86', '#d99a9a', '#a99bcf'][pick(4, 5)]
  // Names that begin with 'man-' or 'woman-' are drawn larger and without the shirt. Others,
  // including plain 'man', get shoulders first and the face over them.
  return board(scene, [400, 400], block(0, 0, 400, 400, ground.soft) + disc(200, 190, 168, ground.wall) + (/^(wo)?man-/.test(name)
    ? place(name, 40, 74, 320)
    : `<path d="M58 400c4-92 62-128 142-128s138 36 142 128z" fill="${shirt}"/>${place(name, 82, 56, 236)}`))
}

function outOfDoors(scene: Scene) {
  const { place, name, pick } = scene
  return board(scene, [800, 600], block(0, 0, 800, 600, '#e4f1f9') + disc(130 + pick(1, 520), 112, 50, '#ffd98a')
    + `<path d="M0 380Q${180 + pick(2, 200)} 240 420 340T800 300V600H0z" fill="#cfe5bd"/><path d="M0 450q260-90 470-30t330-30v210H0z" fill="#b3d69d"/>`
    + tree(104, 470, 170) + tree(716, 452, 140) + shadow(400, 526, 150) + place(name, 254, 226, 300))
}

/** What somebody works with, large, and beside it what goes with it. */
function work(scene: Scene, companions: string[]) {
  const { ground, place, name, pick } = scene
  // The thing itself is never its own companion, and pick drops none or one of the rest. For
  // 'soap', bucket and sponge remain; if one is dropped, only sponge is left and other is
  // undefined. That is why both are checked below.
  const [one, other] = companions.filter(thing => thing !== name).slice(pick(1, 2))
  return board(scene, [800, 600], block(0, 0, 800, 600, ground.wall) + disc(400, 270, 236, ground.soft) + block(0, 452, 800, 148, ground.deep, 0, 'opacity=".45"') + block(0, 452, 800, 7, '#fff', 0, 'opacity=".6"')
    + [[150, 130, 16], [655, 96, 11], [690, 170, 22], [118, 220, 9]].map(([x, y, r]) => disc(x, y, r, '#fff', 'opacity=".8"')).join('')
    + (one ? shadow(168, 492, 66) + place(one, 100, 358, 136) : '') + (other ? shadow(644, 492, 60) + place(other, 584, 372, 122) : '')
    + shadow(400, 512, 146) + place(name, 252, 212, 300))
}

type Draw = (scene: Scene) => string
/**
 * Fixes the companions for a row of the table, so that work fits the Draw type.
 */
const working = (...companions: string[]): Draw => scene => work(scene, companions)
/** By what the name says; the ground belongs to the kind. */
const kinds: [names: RegExp, ground: keyof typeof grounds, draw: Draw][] = [
  [/^bed$/, 'lilac', bedroom],
  [/^(chair|door|couch-and-lamp)$/, 'cream', livingRoom],
  [/^(house|houses|house-with-garden|office-building|cityscape|classical-building|hospital|school|bridge-at-night)$/, 'cream', community],
  [/food|bowl|rice|bread|bento|dumpling|cooking|broccoli|leafy|tomato|chopsticks|fork|beverage|noodle|cake|tangerine|pot-of|egg|fish/, 'blush', meal],
  [/^(woman|man|boy|girl|baby|old|older|person$|teacher)/, 'cream', portrait],
  [/tree|flower|tulip|seedling|herb|leaf|bicycle|automobile|truck|dog|ball|running|swimming|lotus|badminton|ping-pong|stadium|slide|rooster|sunrise|water-wave|blossom|tent|mountain|^wind-/, 'sage', outOfDoors],
  [/broom|sponge|soap|bucket|basket|sparkles|window|bath|toilet|wastebasket|recycling|coat|shirt|droplet/, 'sky', working('soap', 'bucket', 'sponge')],
  [/wrench|gear|tool|plug|bulb|lamp|ice|snowflake|brick|key|fire|voltage|desktop|laptop|television/, 'cream', working('toolbox', 'wrench', 'nut-and-bolt')],
  [/heart|aid|bandage|medal|graduation|books|pawn|camera|balloon|bear|arts|ticket/, 'lilac', working('potted-plant', 'books', 'star')],
]

/**
 * Returns a group without an svg element around it, so the caller has to add one of width ×
 * height.
 */
export function drawPhoto(place: Place, name: string, width: number, height: number, hash: (text: string) => number, seed: string) {
  // The unsigned shift drops the lowest five bits and keeps the number from being negative, so the
  // result lies between 0 and end - 1: a hash of 1000 becomes 31, and 31 % 5 is 1. The same salt
  // and end give the same number again within a picture, so a scene needs a new salt for an
  // independent choice.
  const pick = (salt: number, end: number) => (hash(`${salt}${seed}${name}`) >>> 5) % end
  // The first matching row wins, so the order of kinds matters: 'leafy' also contains 'leaf' and
  // would become an outdoor scene if that row came before the meals. A name without a row gets a
  // ground by its hash and a potted plant as the only possible companion; /./ merely fills the
  // first position.
  const [, ground, draw] = kinds.find(([names]) => names.test(name)) ?? [/./, Object.keys(grounds)[pick(0, 5)] as keyof typeof grounds, working('potted-plant')] as const
  return draw({ place, name, width, height, ground: grounds[ground], pick })
}
