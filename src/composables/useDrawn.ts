import { onMounted, ref } from 'vue'

/** Becomes true once the page has been drawn. Parts that lie further below, or open later, can wait for it. */
export function useDrawn() {
  const isDrawn = ref(false)
  onMounted(() => requestAnimationFrame(() => setTimeout(() => (isDrawn.value = true))))
  return isDrawn
}
