/** Widths, heights and radii are in rpx. */
const orange = 'linear-gradient(90deg, #ffb06b, #ff8705)'
const amber = 'linear-gradient(90deg, #ffa800, #ff8705)'
/**
 * 100 rpx make 1rem, the same ratio as in `cssSize`, so 144 becomes "1.44rem".
 */
const rem = (rpx: number) => `${rpx / 100}rem`

/**
 * The border is written out even if there is none. A radius of at least half the height makes the
 * ends round, such as 40 for a height of 72.
 */
const box = (width: number, height: number, background: string, radius: number, border = 'none') =>
  ({ width: rem(width), height: rem(height), background, borderRadius: rem(radius), border })

export const buttonStyles = {
  mini: box(144, 56, orange, 144),
  miniOrange: box(144, 56, amber, 144),
  small: box(224, 72, orange, 40),
  midBlueLight: box(224, 72, 'rgb(255 135 5 / 10%)', 40),
  smallRed: box(224, 72, '#ffffff', 40, '1px solid #e5172b'),
  smallRedBg: box(224, 72, '#e5172b', 40, '1px solid #e5172b'),
  smallRedLine: box(224, 72, 'none', 40, '1px solid #e5172b'),
  smallBlueLine: box(224, 72, 'none', 40, '1px solid #ff8705'),
  big: box(400, 96, orange, 64),
  mid: box(320, 80, '#ff8705', 40),
  midRed: box(320, 80, '#e5172b', 40),
  midOrange: box(320, 80, amber, 40),
  large: { ...box(638, 104, '#ff8705', 64), boxShadow: `inset 0 ${rem(4)} ${rem(16)} rgb(255 255 255 / 40%)` },
  largeRed: box(638, 104, '#e5172b', 64),
}

/**
 * The size becomes part of a variable's name, so 16 gives `var(--tavo-fs-16)`. A new size needs a
 * CSS variable with that name.
 */
const text = (color: string, size: number, lineHeight: number) =>
  ({ color, fontSize: `var(--tavo-fs-${size})`, lineHeight: rem(lineHeight) })

/**
 * The line heights equal the heights of the boxes, such as 72 for the small ones, which keeps a
 * single line in the middle.
 */
export const buttonTextStyles = {
  mini: text('#ffffff', 12, 56),
  miniBlack: text('#000000', 12, 56),
  small: text('#ffffff', 16, 72),
  smallBlue: text('#ff8705', 16, 72),
  smallRed: text('#e5172b', 16, 72),
  big: text('#ffffff', 20, 96),
  large: text('#ffffff', 20, 104),
}
