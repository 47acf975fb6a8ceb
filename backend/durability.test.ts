import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createClient } from '@supabase/supabase-js'
import { newPerson, startBackend } from './testing'

test('a killed process has kept every write that it answered, and its database ends with it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'wendlow-killed-'))
  const first = await startBackend(folder)
  const { client, id, email, password } = await newPerson(first.url)
  let answered = 0
  setTimeout(() => process.kill(first.pid, 'SIGKILL'), 700)
  for (;;) {
    const { error } = await client
      .from('users')
      .update({ bio: String(answered + 1) })
      .eq('id', id)
    if (error) break
    answered++
  }
  expect(answered).toBeGreaterThan(0)
  // The database's own file, there as long as its process is.
  while (existsSync(join(folder, 'database/postmaster.pid'))) await new Promise((done) => setTimeout(done, 50))

  const second = await startBackend(folder)
  const again = createClient(second.url, second.key, { auth: { persistSession: false, autoRefreshToken: false } })
  const signIn = await again.auth.signInWithPassword({ email, password })
  const { data } = await again.from('users').select('bio').eq('id', id).single()
  await second.stop()
  rmSync(folder, { recursive: true, force: true })
  expect(signIn.error).toBeNull()
  // The last write may have been done without its answer getting through.
  expect([answered, answered + 1]).toContain(Number(data?.bio))
})
