import { computed } from 'vue'
import { usePage, usePageQuery } from '@/platform/pages'

/** A page without a title of its own gets its address as one, which nobody wants to read. */
const isAddress = (title: string) => /^(https?:\/\/|file:)/i.test(title) || (title.length > 24 && /^\S*\.[a-z]{2,}\S*$/i.test(title))

/** What the bar says: the site's own title, else the one that the page was opened with. */
export function useSiteTitle() {
  const page = usePage()
  const { title: given = '' } = usePageQuery<{ title: string }>()
  page.title = given
  /** Where the page has led; empty when nobody can tell. */
  let movedTo = ''

  return {
    title: computed(() => page.title || '网页'),
    setTitle(text: string) {
      const title = text.trim()
      if (title && !isAddress(title)) page.title = title
    },
    /** A title goes with its site. */
    moveTo(origin: string) {
      if (origin === movedTo) return
      movedTo = origin
      page.title = given
    },
  }
}
