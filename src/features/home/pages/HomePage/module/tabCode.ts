/*
 * Picks a tab's code: a known `moduleCode` wins, then the first pattern matching `moduleName`, and
 * otherwise the given code stays.
 */
import { homeTabs, type HomeTab } from '@/api/homePage'

const codesByName: [RegExp, string][] = [
  [/商城/, homeTabs.mall], [/资讯|咨讯/, homeTabs.community], [/卡券|优惠/, homeTabs.cards], [/服务|优享/, homeTabs.services],
]

export function tabCode({ moduleCode: code = '', moduleName = '' }: HomeTab) {
  return Object.values(homeTabs).includes(code) ? code : codesByName.find(([pattern]) => pattern.test(moduleName))?.[1] ?? code
}
