import { onMounted, ref } from 'vue'

/** Returns a value that becomes true when the page has been drawn. Parts that the user sees later wait for it. */
export function useDrawn() {
  const isDrawn = ref(false)
  onMounted(() => requestAnimationFrame(() => setTimeout(() => (isDrawn.value = true))))
  return isDrawn
}
