import { execFileSync } from 'node:child_process'
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createClient } from '@supabase/supabase-js'
import { newPerson, operate, startBackend } from './testing'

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

test('a database that has outlived its process is ended by the next start, and one in use is not', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'wendlow-orphan-'))
  const first = await startBackend(folder)
  const { id } = await newPerson(first.url)
  const next = startBackend(folder)
  await new Promise((done) => setTimeout(done, 1500))
  expect(await operate('select id from accounts where id = $1', [id], first.url)).toEqual([{ id }])

  // As if it had been killed before there was anybody to end the database after it.
  const children = execFileSync('ps', ['-A', '-o', 'pid=', '-o', 'ppid=', '-o', 'comm='], { encoding: 'utf8' })
    .split('\n')
    .map((line) => line.trim().split(/\s+/))
    .filter(([, parent]) => Number(parent) === first.pid)
  for (const [pid, , name] of children) if (name?.endsWith('sh')) process.kill(Number(pid), 'SIGKILL')
  process.kill(first.pid, 'SIGKILL')
  const second = await next
  const kept = await operate('select id from accounts where id = $1', [id], second.url)
  await second.stop()
  rmSync(folder, { recursive: true, force: true })
  expect([children.length, kept]).toEqual([2, [{ id }]])
})
