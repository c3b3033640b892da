import { computed } from 'vue'
import { store } from '@/store'

const toSizeText = (value: unknown) =>
  typeof value === 'string' ? value : typeof value === 'number' ? `${value}rpx` : '0rpx'

/** The build turns rpx into rem in style sheets, but not in templates. */
export const cssSize = (text: string) => text.replace(/(-?[\d.]+)rpx/g, (_, rpx) => `${Number(rpx) / 100}rem`)

/** Elder mode has larger letters and fewer columns. */
export function useOldMode() {
  const isOldMode = computed(() => store.isOldMode)

  const gridCol = (normal = 4, elder = 3) => isOldMode.value ? Math.min(elder, normal) : normal

  /** Numbers are in rpx. */
  function sizeValue(value: unknown, elderValue?: unknown, factor = 1.4) {
    if (!isOldMode.value) return toSizeText(value)
    if (elderValue !== undefined) return toSizeText(elderValue)
    return toSizeText(typeof value === 'number' ? Math.round(value * factor) : value)
  }

  return {
    isOldMode,
    oldModeClass: computed(() => isOldMode.value ? 'tavo-old-mode' : ''),
    gridCol,
    sizeValue,
    serviceIconSize: computed(() => sizeValue(80)),
    inputFontSize: computed(() => sizeValue(32, 36)),
  }
}
