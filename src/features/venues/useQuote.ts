import { computed, ref, watch } from 'vue'
import { useLoader } from '@/composables/useLoader'

/** Each change of the choice removes the old price, so that nobody orders at a wrong price. */
export function useQuote<Wishes extends object, Quote>(wishes: () => Wishes | undefined, getPrice: (wishes: Wishes) => Promise<Quote>) {
  const chosen = computed(() => JSON.stringify(wishes()) as string | undefined)
  const asked = ref<string>()
  const { data, status, error, load } = useLoader(async (text: string) => {
    // `useLoader` may repeat the request for an earlier choice, whose price nobody needs.
    if (text !== chosen.value) return undefined
    asked.value = text
    return { text, quote: await getPrice(JSON.parse(text)) }
  }, { loadLater: true })

  watch(chosen, (text, _, onCleanup) => {
    // An error from the previous choice must not show for the new choice.
    asked.value = undefined
    if (!text) return
    const timer = setTimeout(load, 300, text)
    onCleanup(() => clearTimeout(timer))
  }, { immediate: true })

  return {
    quote: computed(() => data.value?.text === chosen.value ? data.value?.quote : undefined),
    error,
    failed: computed(() => Boolean(chosen.value) && status.value === 'failed' && asked.value === chosen.value),
    retry: () => load(chosen.value!),
  }
}
