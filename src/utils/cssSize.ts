/** A size text as CSS understands it: written in a template, rpx aren't turned into CSS by the build. */
export const cssSize = (text: string) => text.replace(/(-?[\d.]+)rpx/g, (_, rpx) => `${Number(rpx) / 100}rem`)
