import type { Person } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { yearsBefore } from '../dating.ts'
import { makePicture } from '../pictures.ts'
import { chance, insertAll, must, pick } from '../writing.ts'

const MOODS = ['calm', 'happy', 'grateful', 'okay', 'motivated', 'growing', 'strong', 'loved', 'thinking', 'writing']
const HARD = ['tired', 'anxious', 'down', 'lazy', 'frustrated', 'overwhelmed']

const BEGUN = [
  'Woke before the alarm and lay there listening to the street.',
  'Rain since five. The gutter over the balcony has its own rhythm by now.',
  'A slow start, two coffees, and the good chair by the window.',
  'Overslept, and the day never quite caught up with itself.',
  'Walked to work along the canal instead of taking the bus.',
  'Sana called before breakfast, which she only does when she has news.',
]
const MIDDLE = [
  'The meeting about the spring plan went on and on. I said less than I wanted to, and noted it down for Thursday.',
  'Finished the chapter on rivers. I keep thinking about how they move their own beds, a little every year.',
  'Lunch with Omar at the place with the green door. He is thinking of moving back home, and talked around it for an hour.',
  'Repotted the fig. There were roots all the way round, like somebody pacing a small room.',
  'Tried the lentil recipe again with less lemon & more cumin. Better. Not yet what Nani makes.',
  'Nothing went wrong, nothing went especially right. I think those are the days that I forget first, so here it is.',
  'Long talk with Mama about the house. She laughed when I asked about the blue room.',
  'Ran by the river, slower than last week, and it did not bother me.',
]
const END = [
  'Early to bed.',
  'Tomorrow: the letter, the plants, and no phone before nine.',
  'I want to remember the light at around six.',
  'Grateful for small things that went unnoticed by everyone but me.',
  'Tired, in the good way.',
  'I will try to be kinder about it in the morning.',
]

const escaped = (text: string) => text.replaceAll('&', '&amp;')

/** A page on four days of five, from one line to a long evening's worth. Today is left to whoever looks. */
export const fill: Fill = async (me, days) => {
  const old = oldPages(me, days.at(-1) as string)
  const isOld = new Set(old.map(({ date }) => date))
  const pages = days.slice(0, -1).filter((day) => !isOld.has(day) && chance(day, 'wrote') < 0.8)
  const rows = pages.map((day) => {
    const length = Math.floor(chance(day, 'length') ** 3 * 12)
    const lines = [
      pick(BEGUN, day, 'begun'),
      ...Array.from({ length }, (_, n) => pick(MIDDLE, day, n)),
      ...(length > 0 ? ['', pick(END, day, 'end')] : []),
    ]
    const noted = chance(day, 'noted') < 0.6
    const half = (from: number, over: number, what: string) => from + Math.round(chance(day, what) * over * 2) / 2
    return {
      user_id: me.id,
      date: day,
      content: lines.map((line) => `<p>${escaped(line)}</p>`).join(''),
      mood: chance(day, 'felt') < 0.85 ? pick(chance(day, 'hard') < 0.25 ? HARD : MOODS, day, 'mood') : null,
      is_published: chance(day, 'shared') < 0.04,
      weight_kg: noted && chance(day, 'weighed') < 0.3 ? half(63, 3, 'weight') : null,
      sleep_hrs: noted ? half(5.5, 3, 'sleep') : null,
      water_litres: noted ? half(1, 1.5, 'water') : null,
      sleep_at: noted ? pick(['22:30', '23:00', '23:30', '00:15'], day, 'bed') : null,
      wake_at: noted ? pick(['06:15', '06:45', '07:00', '07:30'], day, 'wake') : null,
      screen_chill_hrs: noted ? half(0.5, 2, 'chill') : null,
      screen_work_hrs: noted ? half(3, 5, 'work') : null,
      friends_hrs: noted ? half(0, 3, 'friends') : null,
    }
  })
  await insertAll(me, 'journal_entries', rows)
  await addPictures(me, pages)
  await insertAll(me, 'journal_entries', old)
}

/** A good day of a year ago comes back today, and a hard one of the year before brings no photos along. */
function oldPages(me: Person, today: string) {
  const old = [
    ['We walked to the lighthouse after all, and the rain held off until the very last mile.', 'grateful'],
    ['A heavy day. I would rather not look at it again for a while.', 'down'],
  ]
  return old.map(([line, mood], n) => ({
    user_id: me.id,
    date: yearsBefore(today, n + 1),
    content: `<p>${line}</p>`,
    mood,
  }))
}

/** On one page in thirty, and on the last two. */
async function addPictures(me: Person, pages: string[]) {
  const pictured = pages.filter((day, place) => place >= pages.length - 2 || chance(day, 'pictured') < 0.03)
  const entries = must(
    await me.client.from('journal_entries').select('id, date').eq('user_id', me.id).in('date', pictured),
  )
  const photos = await Promise.all(
    (entries ?? []).map(async ({ id, date }) => {
      const url = `${me.id}/${Date.parse(date)}-1.jpg`
      const picture = await makePicture(`diary ${date}`)
      must(await me.client.storage.from('journal-media').upload(url, picture, { contentType: 'image/jpeg' }))
      return { entry_id: id, user_id: me.id, url }
    }),
  )
  await insertAll(me, 'journal_media', photos)
}
