/*
 * Gives a flag that turns true in a timeout after the first animation frame following mounting,
 * which leaves the browser time to paint.
 */
import { onMounted, ref } from 'vue'

export function useDrawn() {
  const isDrawn = ref(false)
  onMounted(() => requestAnimationFrame(() => setTimeout(() => (isDrawn.value = true))))
  return isDrawn
}
