import { computed } from 'vue'
import { getServiceCommentList } from '@/api/service'
import { useCommentTags } from '@/composables/useCommentTags'
import { useLoader } from '@/composables/useLoader'

/** The newest review of a catalogue entry. The page asks for it along with the service, so that less moves when it comes. */
export function useNewestReview(menuId: string) {
  const { data, load } = useLoader(() => getServiceCommentList({ menuId, type: '全部', pageSize: 1, pageNum: 1 }))
  if (menuId) load()
  const tagsOf = useCommentTags()

  return computed(() => {
    const review = data.value?.rows?.[0]
    return review && { review, tags: tagsOf(review), total: data.value!.total }
  })
}
