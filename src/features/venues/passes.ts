const visit = { word: '次', days: 1, months: 0 }
const month = { word: '月', days: 30, months: 1 }
const passes = [visit, month, { word: '季', days: 90, months: 3 }, { word: '年', days: 365, months: 12 }]

/** The name "次卡/年卡" counts as "次卡", because "次" comes first in `passes`. */
export const cardOf = (name?: string | null) => passes.find(({ word }) => name?.includes(`${word}卡`))

/** "按季" and "季度" name a pass, but "按季节", "按年龄", "按年级" and "旺季度假" name other prices. */
const isPeriod = (name: string, word: string) => new RegExp(`包${word}|按${word}(?![节龄级])|${word}度(?!假)`).test(name)

export function passOf(name: string) {
  if (name.includes('次')) return visit
  return cardOf(name) ?? passes.find(({ word }) => isPeriod(name, word)) ?? (name.includes('月') ? month : undefined)
}
