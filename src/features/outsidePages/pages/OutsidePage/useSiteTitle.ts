/*
 * Chooses the title of an outside page: the last usable one that the site reported, else the one
 * from the query, else a fixed text. `moveTo` goes back to the query's title only when the origin
 * changes, so a title survives moves within one site.
 */
import { computed } from 'vue'
import { usePage, usePageQuery } from '@/platform/pages'

/** Browsers report a page's address as its title if the page has no title. */
const isAddress = (title: string) => /^(https?:\/\/|file:)/i.test(title) || (title.length > 24 && /^\S*\.[a-z]{2,}\S*$/i.test(title))

export function useSiteTitle() {
  const page = usePage()
  const { title: given = '' } = usePageQuery<{ title: string }>()
  page.title = given
  let shownOrigin = ''

  return {
    title: computed(() => page.title || '网页'),
    setTitle(text: string) {
      const title = text.trim()
      if (title && !isAddress(title)) page.title = title
    },
    moveTo(origin: string) {
      if (origin === shownOrigin) return
      shownOrigin = origin
      page.title = given
    },
  }
}
