/** Vant's parts hand on what they don't name themselves to the element they draw, and the checks of templates can't see that. */
import 'vue'

declare module 'vue' {
  interface ComponentCustomProps {
    onKeydown?: (event: KeyboardEvent) => void
    onTouchstart?: (event: TouchEvent) => void
    onTouchmove?: (event: TouchEvent) => void
    onClickOverlay?: (event: MouseEvent) => void
    /** `v-model.trim` */
    modelModifiers?: { trim?: true }
  }
}
