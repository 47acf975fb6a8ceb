import type { Session } from '@supabase/supabase-js'
import { appoint, passSecondStep } from '../../backend/schema/trial/staff.ts'
import { operate, startBackend } from '../../backend/testing.ts'
import { newSample } from '../sample/person.ts'
import { environmentAt } from '../tools/stand-ins.ts'
import { SCREENS } from './screens.ts'

export type SampleLife = {
  settings: Record<string, string>
  session: Session | null
  screens: { path: string; says: string }[]
}

// A backend of its own with the sample person in it, who also looks after the app. It ends with whoever asked for it.
const backend = await startBackend()
process.stdin.resume().on('end', async () => {
  await backend.stop()
  process.exit()
})

process.env.BACKEND_URL = backend.url
const person = await newSample(backend.url, 20)
await appoint(person, 'owner')
await passSecondStep(person)
await operate(
  `insert into reports (reporter_id, target_type, target_id, reason)
   select $1, 'thought', id, 'spam' from thoughts where content like 'Some days I only get%'`,
  [person.id],
)

const screens: SampleLife['screens'] = []
for (const [path, says, row] of SCREENS) {
  const [found] = row ? await operate(row, row.includes('$1') ? [person.id] : []) : []
  if (row && !found) throw new Error(`The sample person has nothing for ${path}`)
  screens.push({ path: path.replace('*', String(Object.values(found ?? {})[0])), says })
}

const settings = {
  ...environmentAt(backend.url),
  EXPO_PUBLIC_BACKEND_KEY: backend.key,
  EXPO_PUBLIC_FAITH: '1',
  EXPO_PUBLIC_OFFLINE_WRITES: '1',
}
const { data } = await person.client.auth.getSession()
console.log(JSON.stringify({ settings, session: data.session, screens } satisfies SampleLife))
