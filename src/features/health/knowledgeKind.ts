/*
 * Holds the categories that first-aid articles can be filtered by, where `undefined` means all; a
 * category without an entry keeps its code as its label.
 */
import type { FirstAidKnowledge } from './api/firstAid'

export const knowledgeCategories = [
  { name: '全部', value: undefined }, { name: 'CPR', value: 'CPR' }, { name: 'AED使用', value: 'AED' }, { name: '海姆立克法', value: 'HEIMLICH' },
]

export const isVideo = ({ contentType }: FirstAidKnowledge) => contentType === 'VIDEO'

export const categoryLabel = (category: string) => knowledgeCategories.find(({ value }) => value === category)?.name ?? category
