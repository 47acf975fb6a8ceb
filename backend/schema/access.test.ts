import { readFileSync } from 'node:fs'
import { fillAll } from '../../scripts/sample/all-records'
import { type Backend, newPerson, operate, startBackend } from '../testing'

/**
 * Amina has used every feature. Eve, whom she doesn't know, and somebody signed out try whatever a request could reach: each
 * table and view, each procedure with the ids of Amina's rows, her files and live channels. This is all that may be open to
 * them, with the reason.
 */
const OPEN: Record<string, string> = {
  'account_is_gone(uuid): answers': 'Whoever knows an id may know whether it still is one.',
  'signed out, account_is_gone(uuid): answers': 'Whoever knows an id may know whether it still is one.',
  'users: read': 'Everybody signed in sees names, pictures and streaks, and only their owner the rest.',
  'register_push_token(text,text): changes push_tokens':
    'A phone belongs to whoever signed in there last, and only the phone knows its token.',
  'create_circle_v2(text,text,uuid): answers': 'Everybody may make a circle, and is given its code.',
  'create_circle_v2(text,text,uuid): changes circles': "The new circle is her own. The trial names it with Amina's id.",
  'join_public_circle(uuid): answers': 'It says "unavailable", of a private circle just as of none.',
  'public_circles(text,integer): answers': 'Public circles are for everybody to find.',
  'open_visions(): answers': 'Open team goals are for everybody to find.',
  'visions_looking_for_members(): answers': 'Open team goals are for everybody to find.',
  'let_go_vision(uuid,text): answers': "It says that nothing changed, of somebody's goal just as of none.",
  'pick_vision_back_up(uuid): answers': "It says that nothing changed, of somebody's goal just as of none.",
  'report_target_types(): answers': 'What the app may offer to report.',
  'bot_config_ok(text,jsonb): answers': 'It only works on the settings that it is given.',
  'host_live(): answers': 'A setting of the backend.',
  'exercise_key(text): answers': 'It only works on the words that it is given.',
  'chat_media_private(): answers': 'A setting of the backend.',
  'public_config(): answers': 'What the operator set for everybody.',
  'signed out, chat_media_private(): answers': 'A setting of the backend.',
  'signed out, files of avatars: read by their address': 'Profile pictures are for everybody.',
  'signed out, files of emoji: read by their address': "The app's own pictures.",
}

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
  await operate(readFileSync('backend/schema/trial/openings.sql', 'utf8'), [], backend.url)
  // On the 1st the theme that is filled in is of the same month.
  await operate("update monthly_themes set region = 'uk'", [], backend.url)
  await operate('select trial.fill($1)', [amina.id], backend.url)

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
