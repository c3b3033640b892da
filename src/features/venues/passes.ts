/** How long a card counts, by what its name says. In this order: a name may hold two of them. */
const passes = [
  { word: '次', days: 1, months: 0 },
  { word: '月', days: 30, months: 1 },
  { word: '季', days: 90, months: 3 },
  { word: '年', days: 365, months: 12 },
]

/** A single visit, a month, a quarter or a year; nothing for what is booked by the hour. */
export const passOf = (name?: string | null, ending = '') => passes.find(({ word }) => name?.includes(word + ending))
