import { createClient } from '@supabase/supabase-js'
import { hangingUp } from '../realtime/hanging-up'
import { newPerson } from '../testing'

test('what a phone still holds of an ended session opens nothing any more', async () => {
  const { client, id, email, password } = await newPerson()
  const other = createClient(process.env.BACKEND_URL ?? '', process.env.BACKEND_KEY ?? '', {
    auth: { persistSession: false, autoRefreshToken: false },
    realtime: { heartbeatIntervalMs: 100 },
  })
  await other.auth.signInWithPassword({ email, password })
  const page = new Blob(['a page'], { type: 'image/png' })
  const tries = async () => {
    const files = other.storage.from('day-photos')
    const requests = await Promise.all([
      other.from('habits').select('id'),
      other.from('users').update({ bio: 'Hello' }).eq('id', id),
      other.rpc('tell_zone', { _zone: 'Europe/Paris' }),
      files.upload(`${id}/${Math.random()}.png`, page),
      files.download(`${id}/kept.png`),
    ])
    return requests.map(({ error }) => error === null)
  }
  await client.storage.from('day-photos').upload(`${id}/kept.png`, page)
  const said: string[] = []
  other
    .channel('own rows')
    .on('postgres_changes', { event: '*', schema: 'public', table: 'notifications' }, () => {})
    .subscribe((status) => said.push(status))
  while (said.length === 0) await new Promise((done) => setTimeout(done, 20))
  expect(await tries()).toEqual([true, true, true, true, true])

  await client.auth.signOut({ scope: 'others' })
  expect(await tries()).toEqual([false, false, false, false, false])
  // At this word the app renews its session, and hears that it has ended.
  expect((await other.from('habits').select('id')).error?.message).toContain('JWT')
  while (said.length === 1) await new Promise((done) => setTimeout(done, 20))
  expect(said.slice(0, 2)).toEqual(['SUBSCRIBED', 'CHANNEL_ERROR'])
  expect((await client.from('habits').select('id')).error).toBeNull()
  await hangingUp(() => other.removeAllChannels())
})
