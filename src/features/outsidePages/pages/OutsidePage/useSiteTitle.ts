import { computed } from 'vue'
import { usePage, usePageQuery } from '@/platform/pages'

/** If a page has no title, browsers report its address as the title. We don't show such a title. */
const isAddress = (title: string) => /^(https?:\/\/|file:)/i.test(title) || (title.length > 24 && /^\S*\.[a-z]{2,}\S*$/i.test(title))

/** The bar shows the title of the outside site, or the title from this page's address if the site has none. */
export function useSiteTitle() {
  const page = usePage()
  const { title: given = '' } = usePageQuery<{ title: string }>()
  page.title = given
  /** The origin of the site shown now. It is empty while we don't know it. */
  let shownOrigin = ''

  return {
    title: computed(() => page.title || '网页'),
    setTitle(text: string) {
      const title = text.trim()
      if (title && !isAddress(title)) page.title = title
    },
    /** Called when the page shows another site. Removes the title of the earlier site. */
    moveTo(origin: string) {
      if (origin === shownOrigin) return
      shownOrigin = origin
      page.title = given
    },
  }
}
