import { shallowRef } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import type { ServiceReview } from '@/api/service'
import { onPageShow } from '@/platform/pages'
import { takeLatest } from './takeLatest'

/**
 * Labels the tags of reviews, in the order of their dictionary. The dictionary loads again whenever the page is shown. Before it has
 * come for the first time, dots stand for the tags.
 */
export function useCommentTags() {
  const dictionary = shallowRef<DictItem[]>()
  const take = takeLatest<DictItem[]>((tags) => {
    if (tags.length || !dictionary.value) dictionary.value = tags
  })
  onPageShow(() => void take(dictUtil.commentTag()))

  return ({ commentTags }: Pick<ServiceReview, 'commentTags'>) => {
    const chosen = commentTags ? commentTags.split(',') : []
    if (!dictionary.value) return chosen.map(() => '……')
    return dictionary.value.filter(({ dictValue }) => chosen.includes(dictValue)).map(({ dictLabel }) => dictLabel)
  }
}
