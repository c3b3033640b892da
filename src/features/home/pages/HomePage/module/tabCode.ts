import type { HomeTab } from '@/api/homePage'

const byWords: [RegExp, string][] = [[/商城/, '2'], [/资讯|咨讯/, '1'], [/卡券|优惠/, '3'], [/服务|优享/, '0']]

/** Which panel a tab shows: its code, or what its name says when the code is none of ours. */
export function tabCode({ moduleCode: code = '', moduleName = '' }: HomeTab) {
  return /^[0-3]$/.test(code) ? code : byWords.find(([words]) => words.test(moduleName))?.[1] ?? code
}
