/** What templates may name without an import, beside the shared components, which `components.d.ts` lists. */
import type * as Vant from 'vant/es'
import type { FunctionalComponent, SVGAttributes } from 'vue'

type VantParts = { [Name in keyof typeof Vant as `Van${Name}`]: typeof Vant[Name] }

declare module 'vue' {
  interface GlobalComponents extends VantParts {
    [icon: `IPh${string}`]: FunctionalComponent<SVGAttributes>
  }

  /** Vant's parts hand on what they don't name themselves to the element they draw, and the checks of templates can't see that. */
  interface ComponentCustomProps {
    onKeydown?: (event: KeyboardEvent) => void
    onTouchstart?: (event: TouchEvent) => void
    onTouchmove?: (event: TouchEvent) => void
    onClickOverlay?: (event: MouseEvent) => void
    /** `v-model.trim` */
    modelModifiers?: { trim?: true }
  }
}
