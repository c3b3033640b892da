import type * as Vant from 'vant/es'
import type { FunctionalComponent, SVGAttributes } from 'vue'

type VantParts = { [Name in keyof typeof Vant as `Van${Name}`]: typeof Vant[Name] }

declare module 'vue' {
  interface GlobalComponents extends VantParts {
    [icon: `IPh${string}`]: FunctionalComponent<SVGAttributes>
  }

  /** Vant's components pass these listeners on to their HTML element, but Vant's types don't say so. */
  interface ComponentCustomProps {
    onKeydown?: (event: KeyboardEvent) => void
    onTouchstart?: (event: TouchEvent) => void
    onTouchmove?: (event: TouchEvent) => void
    onClickOverlay?: (event: MouseEvent) => void
    /** Allows `v-model.trim`. */
    modelModifiers?: { trim?: true }
  }
}
