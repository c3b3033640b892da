import { computed } from 'vue'
import { usePage, usePageQuery } from '@/platform/pages'

/** Browsers give pages without a title their address as one. We don't show that. */
const isAddress = (title: string) => /^(https?:\/\/|file:)/i.test(title) || (title.length > 24 && /^\S*\.[a-z]{2,}\S*$/i.test(title))

/** The bar shows the title of the site, or else the one that the page was opened with. */
export function useSiteTitle() {
  const page = usePage()
  const { title: given = '' } = usePageQuery<{ title: string }>()
  page.title = given
  /** The origin that the page shows now. It is empty when we don't know it. */
  let shownOrigin = ''

  return {
    title: computed(() => page.title || '网页'),
    setTitle(text: string) {
      const title = text.trim()
      if (title && !isAddress(title)) page.title = title
    },
    /** The title of the earlier site doesn't stay over the next one. */
    moveTo(origin: string) {
      if (origin === shownOrigin) return
      shownOrigin = origin
      page.title = given
    },
  }
}
