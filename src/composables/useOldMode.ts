import { computed } from 'vue'
import { store } from '@/store'

/** The columns and sizes that go with elder mode. */
export function useOldMode() {
  const isOldMode = computed(() => store.isOldMode)

  const gridCol = (normal = 4, elder = 3) => isOldMode.value ? Math.min(elder, normal) : normal

  /** So many rpx, as CSS. */
  const sizeValue = (normal: number, elder = normal * 1.4) => `${(isOldMode.value ? elder : normal) / 100}rem`

  return {
    isOldMode,
    gridCol,
    sizeValue,
    serviceIconSize: computed(() => sizeValue(80)),
  }
}
