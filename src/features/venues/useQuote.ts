import { computed, ref, watch } from 'vue'
import { useLoader } from '@/composables/useLoader'

/**
 * The service's price for what is being chosen. It is asked for anew whenever that changes, shortly after the last change,
 * and known only for exactly what is chosen now: nobody orders at the price of something else.
 */
export function useQuote<Wishes extends object, Quote>(wishes: () => Wishes | undefined, ask: (wishes: Wishes) => Promise<Quote>) {
  const chosen = computed(() => JSON.stringify(wishes()) as string | undefined)
  const asked = ref<string>()
  const { data, status, error, load } = useLoader(async (text: string) => {
    // When the page shows again, only what is still chosen is asked for anew.
    if (text !== chosen.value) return undefined
    asked.value = text
    return { text, quote: await ask(JSON.parse(text)) }
  })

  watch(chosen, (text, _, onCleanup) => {
    // What failed the last time is asked for anew when it is chosen again.
    asked.value = undefined
    if (!text) return
    const timer = setTimeout(load, 300, text)
    onCleanup(() => clearTimeout(timer))
  }, { immediate: true })

  return {
    quote: computed(() => data.value?.text === chosen.value ? data.value?.quote : undefined),
    /** Why there is none, once it has `failed`. */
    error,
    failed: computed(() => Boolean(chosen.value) && status.value === 'failed' && asked.value === chosen.value),
    retry: () => load(chosen.value!),
  }
}
