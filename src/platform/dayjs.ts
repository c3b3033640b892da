/** Dates in China's time, wherever the phone is. `dayjs()` returns the server's present time, not the phone's. */
import dayjs, { type Dayjs } from 'dayjs'
import { now } from './now.ts'

/** China's time is eight hours ahead of UTC, all year round. */
const ahead = 8 * 3600 * 1000

/** These fields are internal to dayjs 1.11 and may differ in other versions. `$d` holds China's time as if that were UTC. */
interface Inside {
  $u: true
  $d: Date
  init: () => void
}
interface Given {
  date: unknown
  utc?: true
}

const local = /^\d{4}(([-/])(0?[1-9]|1[0-2])(\2(0?[1-9]|[12]\d|3[01])([T\s]+\d\d?(:\d\d){1,2}([.:]\d+)?)?)?)?$/i
const packed = /^\d{4}(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])(\d{6})?$/
const zoned = /^\d{4}-\d\d-\d\d(T\d\d:\d\d|\s\d\d:\d\d:\d\d)[\d:.]*\s?(Z|[+-]\d\d:?\d\d)$/i

/** Returns undefined if the text isn't a date or a time. */
function readText(text: string) {
  const time = text.trim()
  const isLocal = local.test(time) || packed.test(time)
  return { isLocal, date: isLocal || zoned.test(time) ? time : null }
}

dayjs.extend((_, { prototype }) => {
  const { parse } = prototype as unknown as { parse: (given: Given) => void }
  Object.assign(prototype, {
    parse(this: Inside, { date: asked = now(), utc, ...given }: Given) {
      const { date, isLocal } = typeof asked === 'string' ? readText(asked) : { date: asked, isLocal: false }
      this.$u = true
      parse.call(this, { ...given, date, utc: true })
      // A text without a time zone is already in China's time. Any other time is in UTC and has to be moved.
      if (utc || isLocal) return
      this.$d.setTime(this.$d.getTime() + ahead)
      this.init()
    },
    init(this: Inside & Record<string, number>) {
      const { $d } = this
      Object.assign(this, {
        $y: $d.getUTCFullYear(), $M: $d.getUTCMonth(), $D: $d.getUTCDate(), $W: $d.getUTCDay(),
        $H: $d.getUTCHours(), $m: $d.getUTCMinutes(), $s: $d.getUTCSeconds(), $ms: $d.getUTCMilliseconds(),
      })
    },
    valueOf(this: Inside) { return this.$d.getTime() - ahead },
    /** dayjs passes "s" when it is about to change a part of the date, and then it needs China's time. */
    toDate(this: Inside & Dayjs, fields?: 's') { return new Date(fields ? this.$d : this.valueOf()) },
    toISOString(this: Dayjs) { return this.toDate().toISOString() },
    toString(this: Dayjs) { return this.toDate().toUTCString() },
    utcOffset: () => ahead / 60000,
  })
})

export type { Dayjs, ManipulateType } from 'dayjs'
export default dayjs
