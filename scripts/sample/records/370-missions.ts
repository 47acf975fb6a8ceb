import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

const PROMPTS = [
  'What did this year teach you that you want to keep?',
  'Who was there for you, and do they know?',
  'What would you gladly do again?',
  'Which small thing got easier?',
  'What may stay behind?',
]

const MISSIONS = [
  ['write-five', 'Write five short pages', 'Two lines are a page.', 'days', 5, null, 14, 'neutral'],
  ['walk-it-off', 'Walk 20 km, in any pieces', 'To the shop and back counts.', 'amount', 20, 'km', 30, 'body_effort'],
  [
    'thank-someone',
    'Thank somebody from this year',
    'A message or a letter will do.',
    'once',
    null,
    null,
    null,
    'neutral',
  ],
  [
    'find-a-program',
    'Find a plan for the next month',
    'Pick one, or begin your own.',
    'once',
    null,
    null,
    null,
    'neutral',
  ],
]

/** The month's theme with a mission of each kind, of which one is under way and one is done. */
export const fill: Fill = async (me, days) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const today = days.at(-1) ?? ''
  const text = (words: string) => JSON.stringify({ en: words })
  const [theme] = await operate<{ id: string }>(
    `insert into monthly_themes (month, slug, title, accent_light, accent_dark, prompts, published_at)
     values ($1, 'looking-back', $2, '#8A4B2A', '#F0B48A', $3, now())
     on conflict (month, region) do update set slug = excluded.slug returning id`,
    [`${today.slice(0, 7)}-01`, text('Looking back'), JSON.stringify(PROMPTS.map((en) => ({ en })))],
    url,
  )
  const ids: string[] = []
  for (const [sort, [slug, title, body, ...rest]] of MISSIONS.entries()) {
    const [row] = await operate<{ id: string }>(
      `insert into mission_defs (theme_id, sort, slug, title, body, kind, target, unit, days, tag)
       values ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10)
       on conflict (theme_id, slug) do update set sort = excluded.sort returning id`,
      [theme?.id, sort, slug, text(`${title}`), text(`${body}`), ...rest],
      url,
    )
    if (row) ids.push(row.id)
  }
  const [write, , thank] = ids
  const from = days.slice(-4)
  const ends_on = new Date(Date.parse(from[0] ?? '') + 13 * 86_400_000).toISOString().slice(0, 10)
  const challenge = { title: 'Write five short pages', kind: 'days', target: 5, starts_on: from[0], ends_on }
  const { id: challenge_id } = must(await me.client.from('challenges').insert(challenge).select('id').single()) as {
    id: string
  }
  for (const local_date of from.slice(0, 2)) {
    must(await me.client.from('challenge_logs').insert({ challenge_id, local_date, amount: 1 }))
  }
  must(
    await me.client.from('mission_progress').insert([
      { mission_id: write, state: 'active', challenge_id, done_on: null },
      { mission_id: thank, state: 'done', challenge_id: null, done_on: days.at(-2) },
    ]),
  )
}
