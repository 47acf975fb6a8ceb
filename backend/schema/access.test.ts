import { readFileSync } from 'node:fs'
import { fillAll } from '../../scripts/sample/all-records'
import { type Backend, newPerson, operate, startBackend } from '../testing'
import { exceptions } from './exceptions'

/**
 * Amina has used every feature. Eve, whom she doesn't know, and somebody signed out try whatever a request could reach: each
 * table and view, each procedure with the ids of Amina's rows, her files and live channels. What
 * may be open to them stands beside each SQL file, with the reason: `300-circles.exceptions.ts`.
 */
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

  const [session] = await operate('select id from auth.sessions where user_id = $1', [eve.id], backend.url)
  const asEve = { role: 'authenticated', sub: eve.id, email: eve.email, aal: 'aal1', session_id: session?.id }
  const found: string[] = []
  const look = async (which: string, who: unknown, mark = '') => {
    const rows = await operate<{ name: string }>(`select ${which}($1, $2) as name`, [who, amina.id], backend.url)
    found.push(...rows.map(({ name }) => mark + name))
  }
  for (const which of ['trial.open_tables', 'trial.open_procedures']) {
    await look(which, asEve)
    await look(which, { role: 'anon' }, 'signed out, ')
  }
  await look('trial.open_channels', eve.id)
  expect(found.sort()).toEqual(Object.keys(exceptions('open')).sort())
  // Thousands of requests, on a machine that may be busy with other tests.
}, 300_000)
