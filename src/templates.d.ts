/** Names that templates can use without an import. `components.d.ts` lists the shared components. */
import type * as Vant from 'vant/es'
import type { FunctionalComponent, SVGAttributes } from 'vue'

type VantParts = { [Name in keyof typeof Vant as `Van${Name}`]: typeof Vant[Name] }

declare module 'vue' {
  interface GlobalComponents extends VantParts {
    [icon: `IPh${string}`]: FunctionalComponent<SVGAttributes>
  }

  /** Vant's components pass other attributes on to their element. The type check can't see that. */
  interface ComponentCustomProps {
    onKeydown?: (event: KeyboardEvent) => void
    onTouchstart?: (event: TouchEvent) => void
    onTouchmove?: (event: TouchEvent) => void
    onClickOverlay?: (event: MouseEvent) => void
    /** `v-model.trim` */
    modelModifiers?: { trim?: true }
  }
}
