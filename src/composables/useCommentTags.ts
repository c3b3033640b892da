/*
 * Turns the stored tag values of a review into labels. The dictionary is asked for on each show of
 * the page, and only the newest answer counts.
 */
import { shallowRef } from 'vue'
import type { DictItem } from '@/api/dictionary'
import { dictUtil } from '@/api/dictUtil'
import type { ServiceReview } from '@/api/service'
import { onPageShow } from '@/platform/pages'
import { takeLatest } from './takeLatest'

export function useCommentTags() {
  const dictionary = shallowRef<DictItem[]>()
  const showTags = takeLatest<DictItem[]>((tags) => {
    // An empty answer doesn't replace tags that are already there.
    if (tags.length || !dictionary.value) dictionary.value = tags
  })
  onPageShow(() => void showTags(dictUtil.commentTag()))

  return ({ commentTags }: Pick<ServiceReview, 'commentTags'>) => {
    const chosen = commentTags ? commentTags.split(',') : []
    // Until the dictionary is there, each chosen tag has a placeholder.
    if (!dictionary.value) return chosen.map(() => '……')
    // The labels follow the order of the dictionary; values that it doesn't have are dropped.
    return dictionary.value.filter(({ dictValue }) => chosen.includes(dictValue)).map(({ dictLabel }) => dictLabel)
  }
}
