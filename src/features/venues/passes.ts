const visit = { word: '次', days: 1, months: 0 }
const month = { word: '月', days: 30, months: 1 }
/** How long tickets and cards are valid. `word` is the part of their name that says it: a "月卡" is valid for a month. */
const passes = [visit, month, { word: '季', days: 90, months: 3 }, { word: '年', days: 365, months: 12 }]

/** Finds the kind of a gym card by its name. If the name contains two of the words, such as "次卡/年卡", the first one in `passes` counts. */
export const cardOf = (name?: string | null) => passes.find(({ word }) => name?.includes(`${word}卡`))

/** Finds the kind of ticket or card by the name of its price, such as "单次票" or "包年". Returns nothing for hourly prices, such as "旺季价". */
export function passOf(name: string) {
  if (name.includes('次')) return visit
  return cardOf(name) ?? passes.find(({ word }) => name.includes(`包${word}`)) ?? (name.includes('月') ? month : undefined)
}
