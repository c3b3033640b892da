/**
 * Builds portraits as SVG shapes on a square of 400 by 400. A name selects the hair, the seed
 * selects the shirt, and the face is the same for all. The result has no `svg` element around it,
 * so the caller has to add one.
 */
const brown = '#5b4033'
const black = '#3b3338'
const grey = '#c3c6ce'
const skin = '#f8d0b0'
const neck = '#eeb78f'

interface Hair {
  colour: string
  /**
   * Painted before the face, which covers its middle; `front` is painted over the face.
   */
  behind?: string
  front: string
}

const fringe = 'M137 186c42-2 80-16 104-46 4 20 12 34 22 46 6-66-20-100-63-100s-69 34-63 100z'
const short = 'M138 190c-14-68 16-112 62-112s76 44 62 112c-8-12-14-26-18-44-32 10-64 8-88-8-4 20-10 38-18 52z'
/**
 * Each pair is the centre of a circle with radius 30, drawn as two half arcs from its left edge:
 * [146, 142] starts at "M116 142".
 */
const curls = [[146, 142], [162, 108], [200, 92], [238, 108], [254, 142]]
  .map(([x, y]) => `M${x - 30} ${y}a30 30 0 1 1 60 0a30 30 0 1 1-60 0z`).join('')
const bob = 'M114 276V164a86 88 0 0 1 172 0v112c-16 10-34 14-52 14h-68c-18 0-36-4-52-14z'
const bun = 'M168 70a32 32 0 1 0 64 0a32 32 0 1 0-64 0z'
const tails = 'M104 236a28 44 0 1 0 50-30V170h-30c-10 16-20 40-20 66zM296 236a28 44 0 1 1-50-30V170h30c10 16 20 40 20 66z'

const hairs: Record<string, Hair> = {
  'woman': { colour: brown, behind: bob, front: fringe },
  'woman-bun': { colour: black, behind: bun, front: fringe },
  'woman-curly': { colour: brown, behind: `${curls}M116 150h168v96a26 26 0 0 1-52 8h-64a26 26 0 0 1-52-8z`, front: fringe },
  'old-woman': { colour: grey, behind: bun, front: fringe },
  'girl': { colour: black, behind: tails, front: fringe },
  'man': { colour: black, front: short },
  'man-beard': { colour: brown, front: `${short}M140 196c2 44 26 70 60 70s58-26 60-70c-12 18-28 24-60 24s-48-6-60-24z` },
  'man-curly': { colour: brown, front: curls },
  'old-man': { colour: grey, front: short },
  'boy': { colour: brown, front: short },
}

const shirts = ['#a99bcf', '#8fb8d8', '#7cc4a4', '#f0a868', '#e08f95']

export function drawPortrait(name: string, seed: number) {
  // An unknown name is no error: it gets short hair and a shirt in muted colours, whatever the
  // seed.
  const { colour, behind = '', front } = hairs[name] ?? { colour: '#b7a48f', front: short }
  // For example, seed 7 gives 7 % 5 = 2, the third shirt.
  const shirt = hairs[name] ? shirts[seed % shirts.length] : '#cbb9a4'
  // Later shapes cover earlier ones, so their order matters. An empty `behind` gives an empty
  // path, which draws nothing.
  return `<rect width="400" height="400" fill="#fbe2c3"/><circle cx="200" cy="192" r="166" fill="#fdf2e3"/>
    <path d="${behind}" fill="${colour}"/><path d="M50 400c0-70 46-114 112-114h76c66 0 112 44 112 114z" fill="${shirt}"/>
    <path d="M172 220h56v64a28 28 0 0 1-56 0z" fill="${neck}"/>
    <ellipse cx="200" cy="184" rx="60" ry="68" fill="${skin}"/><path d="${front}" fill="${colour}"/>`
}
