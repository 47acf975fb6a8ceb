import { readFileSync } from 'node:fs'
import { fillAll } from '../../scripts/sample/all-records'
import { type Backend, newPerson, operate, startBackend } from '../testing'

/**
 * Amina has used every feature. Eve, whom she doesn't know, and somebody signed out try whatever a request could reach: each
 * table and view, each procedure with the ids of Amina's rows, her files and live channels. This is all that may be open to
 * them, with the reason. A table that holds nothing of Amina's can't be tried: let `scripts/sample/records` fill it.
 */
const OPEN: Record<string, string> = {
  'users: read': 'Everybody signed in sees names, pictures and streaks, and only their owner the rest.',
  'exercise_key(text): answers': 'It only works on the words that it is given.',
  'chat_media_private(): answers': 'A setting of the backend.',
  'signed out, chat_media_private(): answers': 'A setting of the backend.',
  'signed out, files of avatars: read by their address': 'Profile pictures are for everybody.',
  'signed out, files of emoji: read by their address': "The app's own pictures.",
}

/** What the sample person doesn't use, or not within a few days. */
const MORE = [
  `insert into blocks (blocker_id, blocked_id) select $1, id from accounts where display_name = 'Ben'`,
  'insert into body_prefs (user_id) values ($1)',
  'insert into day_settings (user_id) values ($1)',
  'insert into fasts (user_id, started_at) values ($1, now())',
  `insert into food_favourites (user_id, fav_key, name) values ($1, 'name:soup|', 'Soup')`,
  'insert into habit_rule_skips (user_id, rule_id, date) select user_id, id, current_date from habit_rules where user_id = $1',
  `insert into my_foods (user_id, name) values ($1, 'Soup')`,
  `insert into push_tokens (user_id, token, platform) values ($1, 'phone', 'android')`,
  'insert into resurface_skips (user_id, local_date) values ($1, current_date)',
  'insert into step_rest_days (user_id, on_date) values ($1, current_date)',
  `insert into storage.objects (bucket_id, name, owner, version, metadata)
     select id, $1::uuid || '/1.webp', $1, gen_random_uuid(), '{"mimetype":"image/webp","size":1}' from storage.buckets`,
]

let backend: Backend
afterAll(() => backend?.stop())

test("a stranger reaches nothing of a person's but what is meant for everybody", async () => {
  backend = await startBackend()
  const [amina, eve] = await Promise.all([newPerson(backend.url, 'Amina'), newPerson(backend.url, 'Eve')])
  const days = Array.from({ length: 12 }, (_, at) => new Date(Date.now() - (11 - at) * 86_400_000))
  await fillAll(
    amina,
    days.map((day) => day.toISOString().slice(0, 10)),
  )
  await newPerson(backend.url, 'Ben')
  for (const sql of MORE) await operate(sql, [amina.id], backend.url)
  await operate(readFileSync('backend/schema/trial/openings.sql', 'utf8'), [], backend.url)

  const found: string[] = []
  const look = async (which: string, who: unknown, mark = '') => {
    const rows = await operate<{ name: string }>(`select ${which}($1, $2) as name`, [who, amina.id], backend.url)
    found.push(...rows.map(({ name }) => mark + name))
  }
  for (const which of ['trial.open_tables', 'trial.open_procedures']) {
    await look(which, { role: 'authenticated', sub: eve.id, email: eve.email, aal: 'aal1' })
    await look(which, { role: 'anon' }, 'signed out, ')
  }
  await look('trial.open_channels', eve.id)
  expect(found.sort()).toEqual(Object.keys(OPEN).sort())
})
