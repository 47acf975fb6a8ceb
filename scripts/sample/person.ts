import { createHash } from 'node:crypto'
import { cpSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createClient, type Session } from '@supabase/supabase-js'
import { type Backend, newPerson, operate, type Person, startBackend } from '../../backend/testing.ts'
import { filesIn, madeOnce, ROOT, scratchFolder } from '../tools/folders.ts'
import { fillAll } from './all-records.ts'

const DAY_MS = 86_400_000

/** Signs up the sample person and fills their account with the records of so many days, today the last. */
export async function newSample(backendUrl: string, dayCount: number): Promise<Person> {
  const person = await newPerson(backendUrl, 'Amina')
  const today = Date.now()
  const days = Array.from({ length: dayCount }, (_, at) => today - (dayCount - 1 - at) * DAY_MS)
  const dates = days.map((time) => new Date(time).toISOString().slice(0, 10))
  try {
    await fillAll(person, dates)
  } catch (error) {
    // Half a life would mislead.
    await operate('delete from auth.users where id = $1', [person.id], backendUrl).catch(() => {})
    throw error
  }
  return person
}

export async function signIn({ url, key }: Backend, who: { email: string; password: string }): Promise<Session> {
  const { data, error } = await createClient(url, key).auth.signInWithPassword(who)
  if (error) throw error
  return data.session
}

/**
 * A new data folder for a backend, with the sample person in it. It is a copy of one that is filled once a day, and anew
 * when the schema or the records changed.
 */
export async function sampleData(dayCount: number): Promise<{ dataDir: string; email: string; password: string }> {
  const hash = createHash('sha256').update(`${dayCount} ${new Date().toISOString().slice(0, 10)}`)
  for (const folder of ['backend', 'scripts/sample']) {
    for (const file of filesIn(join(ROOT, folder))) if (/\.(sql|ts)$/.test(file)) hash.update(readFileSync(file))
  }
  const made = await madeOnce(`sample-${hash.digest('hex').slice(0, 16)}`, async (folder) => {
    const backend = await startBackend(join(folder, 'data'))
    const { email, password } = await newSample(backend.url, dayCount)
    await backend.stop()
    writeFileSync(join(folder, 'person.json'), JSON.stringify({ email, password }))
  })
  const dataDir = scratchFolder('data')
  cpSync(join(made, 'data'), dataDir, { recursive: true })
  return { dataDir, ...JSON.parse(readFileSync(join(made, 'person.json'), 'utf8')) }
}
