/*
 * Loads the newest review of a menu, again whenever the menu changes, and adds its tags and the
 * number of reviews.
 */
import { computed, watch } from 'vue'
import { useCommentTags } from '@/composables/useCommentTags'
import { useLoader } from '@/composables/useLoader'
import { getServiceCommentList } from '@/features/catalogue/api/service'

export function useNewestReview(menuId: () => string) {
  const { data, load } = useLoader(
    (menuId: string) => getServiceCommentList({ menuId, type: '全部', pageSize: 1, pageNum: 1 }), { loadLater: true },
  )
  // Without a menu id, nothing is requested.
  const loadReview = () => void (menuId() && load(menuId()))
  watch(menuId, loadReview, { immediate: true })
  const tagsOf = useCommentTags()

  const newest = computed(() => {
    const review = data.value?.rows?.[0]
    // Stays undefined until a review has arrived. `total` counts all reviews, though one row is
    // loaded.
    return review && { review, tags: tagsOf(review), total: data.value!.total }
  })
  return { newest, loadReview }
}
