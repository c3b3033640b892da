import { onMounted, ref } from 'vue'

/** Becomes true once the page has been drawn for the first time: what lies further below, or opens later, needn't hold that up. */
export function useDrawn() {
  const isDrawn = ref(false)
  onMounted(() => requestAnimationFrame(() => setTimeout(() => (isDrawn.value = true))))
  return isDrawn
}
