/** The types of everything that templates can use without an import. `components.d.ts` lists the shared components. */
import type * as Vant from 'vant/es'
import type { FunctionalComponent, SVGAttributes } from 'vue'

type VantParts = { [Name in keyof typeof Vant as `Van${Name}`]: typeof Vant[Name] }

declare module 'vue' {
  interface GlobalComponents extends VantParts {
    [icon: `IPh${string}`]: FunctionalComponent<SVGAttributes>
  }

  /** Templates may set this on Vant's components, which pass it on to their element. The type check doesn't know that. */
  interface ComponentCustomProps {
    onKeydown?: (event: KeyboardEvent) => void
    onTouchstart?: (event: TouchEvent) => void
    onTouchmove?: (event: TouchEvent) => void
    onClickOverlay?: (event: MouseEvent) => void
    /** Allows `v-model.trim`. */
    modelModifiers?: { trim?: true }
  }
}
