import { onMounted, ref } from 'vue'

/** Returns a ref that becomes true when the page has been drawn, so that less urgent parts can wait. */
export function useDrawn() {
  const isDrawn = ref(false)
  onMounted(() => requestAnimationFrame(() => setTimeout(() => (isDrawn.value = true))))
  return isDrawn
}
