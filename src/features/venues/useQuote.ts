import { computed, ref, watch } from 'vue'
import { useLoader } from '@/composables/useLoader'

/**
 * Asks the service for the price of the user's choice, shortly after each change. The price counts only for exactly this choice, so
 * nobody orders at the price of another one.
 */
export function useQuote<Wishes extends object, Quote>(wishes: () => Wishes | undefined, getPrice: (wishes: Wishes) => Promise<Quote>) {
  const chosen = computed(() => JSON.stringify(wishes()) as string | undefined)
  const asked = ref<string>()
  const { data, status, error, load } = useLoader(async (text: string) => {
    // The page may repeat an old request when it shows again. Only the price of the present choice counts.
    if (text !== chosen.value) return undefined
    asked.value = text
    return { text, quote: await getPrice(JSON.parse(text)) }
  })

  watch(chosen, (text, _, onCleanup) => {
    // A failure of the last choice says nothing about this one.
    asked.value = undefined
    if (!text) return
    const timer = setTimeout(load, 300, text)
    onCleanup(() => clearTimeout(timer))
  }, { immediate: true })

  return {
    quote: computed(() => data.value?.text === chosen.value ? data.value?.quote : undefined),
    /** The reason for which there is no price, once it has `failed`. */
    error,
    failed: computed(() => Boolean(chosen.value) && status.value === 'failed' && asked.value === chosen.value),
    retry: () => load(chosen.value!),
  }
}
