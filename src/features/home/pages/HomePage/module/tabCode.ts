import type { HomeTab } from '@/api/homePage'

const codesByName: [RegExp, string][] = [[/商城/, '2'], [/资讯|咨讯/, '1'], [/卡券|优惠/, '3'], [/服务|优享/, '0']]

export function tabCode({ moduleCode: code = '', moduleName = '' }: HomeTab) {
  return /^[0-3]$/.test(code) ? code : codesByName.find(([pattern]) => pattern.test(moduleName))?.[1] ?? code
}
