import type { Fill } from '../all-records.ts'
import { insertAll, must } from '../writing.ts'

const PRAYERS = ['fajr', 'dhuhr', 'asr', 'maghrib', 'isha']

/** Prayers through the last weeks, and last year's Ramadan with a few of its evenings. Only a build with faith shows them. */
export const fill: Fill = async (me, days) => {
  must(
    await me.client
      .from('faith_settings')
      .insert({ ramadan_on: true, prayer_on: true, hijri_on: true, city_key: 'gb-bradford' }),
  )
  const marks = days.slice(-21).flatMap((on_date, at) =>
    PRAYERS.filter((_, prayer) => (at + prayer) % 4 !== 0).map((prayer) => ({
      on_date,
      prayer,
      state: at % 9 === 8 ? 'not_today' : 'prayed',
    })),
  )
  await insertAll(me, 'prayer_log', marks)
  must(await me.client.from('prayer_qaza').insert({ prayer: 'fajr', owed_on: days.at(-3) }))
  must(
    await me.client
      .from('ramadan_years')
      .insert({ hijri_year: 1447, first_fast_on: '2026-02-18', eid_on: '2026-03-20' }),
  )
  await insertAll(me, 'ramadan_days', [
    { on_date: '2026-02-18', fasting: 'fasted', taraweeh: true, quran_pages: 8 },
    { on_date: '2026-02-19', fasting: 'fasted', taraweeh: false, quran_pages: 5 },
    { on_date: '2026-02-27', fasting: 'not_today', taraweeh: false, quran_pages: null },
  ])
  await insertAll(me, 'ramadan_answers', [
    { written_on: '2026-02-18', question_id: 2, body: 'A date from the market, and it was too sweet.' },
    { written_on: '2026-03-01', question_id: 13, body: 'Soup for the neighbour on the third floor.' },
  ])
}
