/** The words that a typed to-do may say its day and time in: English, Roman Urdu and Urdu. */
const words = (list: string): ReadonlySet<string> => new Set(list.split(' '))
const table = <T>(entries: [T, string][]): ReadonlyMap<string, T> =>
  new Map(entries.flatMap(([value, list]) => list.split(' ').map((word): [string, T] => [word, value])))

export const TODAY_WORDS = words('today aaj آج')
export const TONIGHT_WORDS = words('tonight tonite')
export const TOMORROW_WORDS = words('tomorrow tmrw tmr tomorow tommorow tommorrow kal کل')
export const DAY_AFTER_WORDS = words('parson parso parsoon parsun پرسوں')
export const DAY_LEAD_WORDS = words('on by this is coming next agle agla agley')
export const NEXT_WORDS = words('next agle agla agley')
export const WEEK_WORDS = words('week wk hafte haftay hafta')
export const OCLOCK_WORDS = words('baje bje bajay bajey بجے')
export const HOUR_WORDS = words('h hr hrs hour hours ghanta ghante ghantay ghanton گھنٹہ گھنٹے')
export const MINUTE_WORDS = words('m min mins minute minutes minat mint minit منٹ')
export const AFTER_WORDS = words('baad bad bd mein me بعد میں')
export const HALF_WORDS = words('aadha aadhe adha adhe')
export const PARTICLE_WORDS = words('ko tak کو تک')
export const BILL_WORDS = words(
  'bill bills rent kiraya kiraaya electricity bijli gas wifi internet fee fees tuition installment instalment qist emi ' +
    'subscription insurance tax dues pay payment',
)
export const CURRENCY_WORDS = words('rs pkr rupees rupay rupaye usd dollars gbp pounds aed sar riyal dirham eur euros')

export const WEEKDAY_WORDS = table([
  [0, 'sunday'],
  [1, 'monday mon'],
  [2, 'tuesday tue tues'],
  [3, 'wednesday wed weds'],
  [4, 'thursday thu thur thurs'],
  [5, 'friday fri'],
  [6, 'saturday'],
])
/** They are words of their own, and days only beside a time or a date. */
export const MAYBE_WEEKDAY_WORDS = table([
  [0, 'sun'],
  [6, 'sat'],
])

export const MONTH_WORDS = table([
  [1, 'jan january'],
  [2, 'feb february'],
  [3, 'mar march'],
  [4, 'apr april'],
  [5, 'may'],
  [6, 'jun june'],
  [7, 'jul july'],
  [8, 'aug august'],
  [9, 'sep sept september'],
  [10, 'oct october'],
  [11, 'nov november'],
  [12, 'dec december'],
])

export type DayPart = 'morning' | 'noon' | 'evening' | 'night'

/** They say a time wherever they stand; the English ones only beside a day or an hour. */
export const URDU_PART_WORDS = table<DayPart>([
  ['morning', 'subah subha subh صبح'],
  ['noon', 'dopahar dopehar dupehar dophar dopahr دوپہر'],
  ['evening', 'shaam sham شام'],
  ['night', 'raat رات'],
])
export const PART_WORDS = table<DayPart>([
  ['morning', 'morning'],
  ['noon', 'afternoon'],
  ['evening', 'evening'],
  ['night', 'night'],
])
export const PART_HOURS: Record<DayPart, number> = { morning: 8, noon: 13, evening: 18, night: 21 }
