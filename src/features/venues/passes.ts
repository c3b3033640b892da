const visit = { word: '次', days: 1, months: 0 }
const month = { word: '月', days: 30, months: 1 }
const passes = [visit, month, { word: '季', days: 90, months: 3 }, { word: '年', days: 365, months: 12 }]

/** The name "次卡/年卡" counts as "次卡", because "次" comes first in `passes`. */
export const cardOf = (name?: string | null) => passes.find(({ word }) => name?.includes(`${word}卡`))

export function passOf(name: string) {
  if (name.includes('次')) return visit
  return cardOf(name) ?? passes.find(({ word }) => name.includes(`包${word}`)) ?? (name.includes('月') ? month : undefined)
}
