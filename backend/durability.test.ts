/*
 * Starts real backends on temporary folders and checks what survives a kill, a full disk, an
 * orphaned database, damaged files and a start broken off midway. Most tests start a backend,
 * disturb its process or its folder, and then start again on the same folder to see what is left.
 * `leaveBehind` makes an orphaned database, and `startFresh` runs a start with `--fresh` in a
 * process of its own and gives back what it printed.
 */
import { execFileSync, spawn, spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createClient } from '@supabase/supabase-js'
import { newPerson, operate, startBackend } from './testing'

test('a killed process has kept every write that it answered, and its database ends with it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'wendlow-killed-'))
  const first = await startBackend(folder)
  const { client, id, email, password } = await newPerson(first.url)
  let answered = 0
  // The kill falls somewhere into the loop below, which writes one number after another until a
  // request fails.
  setTimeout(() => process.kill(first.pid, 'SIGKILL'), 700)
  for (;;) {
    const { error } = await client
      .from('users')
      .update({ bio: String(answered + 1) })
      .eq('id', id)
    if (error) break
    answered++
  }
  // Without a single answered write the comparison at the end would prove nothing.
  expect(answered).toBeGreaterThan(0)
  // The database's own file, there as long as its process is.
  while (existsSync(join(folder, 'database/postmaster.pid'))) await new Promise((done) => setTimeout(done, 50))

  // Started only when the old database is gone, so this start finds nothing left to end and reads
  // what is on the disk.
  const second = await startBackend(folder)
  const again = createClient(second.url, second.key, { auth: { persistSession: false, autoRefreshToken: false } })
  // Signing in again shows that the account and its password were kept too, not just the last row
  // written.
  const signIn = await again.auth.signInWithPassword({ email, password })
  const { data } = await again.from('users').select('bio').eq('id', id).single()
  await second.stop()
  rmSync(folder, { recursive: true, force: true })
  expect(signIn.error).toBeNull()
  // The last write may have been done without its answer getting through.
  expect([answered, answered + 1]).toContain(Number(data?.bio))
})

test('on a full disk everything that would be stored is told so, and goes on once there is room', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'wendlow-full-'))
  const free = join(folder, 'free')
  // What the system says of the disk: so many bytes as stand in that file.
  const system = `import fs from 'node:fs'
    import { syncBuiltinESMExports } from 'node:module'
    fs.statfsSync = () => ({ bavail: Number(fs.readFileSync(${JSON.stringify(free)})), bsize: 1 })
    syncBuiltinESMExports()`
  // `hasRoom` multiplies `bavail` by `bsize`. With a `bsize` of 1, the file simply holds the free
  // bytes.
  const setFree = (mb: number) => writeFileSync(free, String(mb * 2 ** 20))
  setFree(1000)
  // Loaded before the backend's own modules. The sync call in it is needed because `db.ts` imports
  // `statfsSync` by name and would otherwise keep the real one.
  process.env.NODE_OPTIONS = `--import=data:text/javascript,${encodeURIComponent(system)}`
  const { url, stop } = await startBackend(folder)
  // Removed once the backend runs, so that processes started later see the real disk.
  delete process.env.NODE_OPTIONS
  const { client, id, email } = await newPerson(url)
  const store = async (mb: number) => {
    const file = new Blob([new Uint8Array(mb * 2 ** 20)], { type: 'application/pdf' })
    const { error } = await client.storage.from('chat-media').upload(`${id}/${crypto.randomUUID()}`, file)
    // Null when the file was stored, otherwise the status and message to compare.
    return error && [error.status, error.message]
  }
  const askForCode = async () => (await client.auth.signInWithOtp({ email })).error?.message ?? null
  const leave = async () =>
    (await client.functions.invoke('delete-account', { body: { confirm: 'delete my account' } })).error

  const full = 'The disk is full: nothing can be written'
  // 10 MB is below the 64 MB kept for the journal, so transactions begin read-only and their
  // writes fail with the message above.
  setFree(10)
  expect([await store(1), await askForCode()]).toEqual([[503, full], full])
  expect(await (await leave())?.context.json()).toEqual({ error: 'rows' })
  // A large file never takes the room in which everybody writes.
  setFree(70)
  // Of 70 MB, a file of 10 would leave 60, which is under the 64 that must stay, while a file of 1
  // leaves 69.
  expect([await store(10), await store(1), await askForCode()]).toEqual([[503, full], null, null])
  // The refused deletion has left the account in a state from which the same request succeeds.
  expect(await leave()).toBeNull()
  await stop()
  rmSync(folder, { recursive: true, force: true })
})

test('a database that has outlived its process is ended by the next start, and one in use is not', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'wendlow-orphan-'))
  const first = await startBackend(folder)
  const { id } = await newPerson(first.url)
  // Not awaited: this second start has to wait while the first backend still uses the folder. The
  // 1.5 seconds give it time to do harm if it were going to.
  const next = startBackend(folder)
  await new Promise((done) => setTimeout(done, 1500))
  expect(await operate('select id from accounts where id = $1', [id], first.url)).toEqual([{ id }])

  const children = leaveBehind(first.pid)
  const second = await next
  const kept = await operate('select id from accounts where id = $1', [id], second.url)
  await second.stop()
  rmSync(folder, { recursive: true, force: true })
  // The 2 is the number of child processes the first backend had. The same row read through the
  // second backend shows that the data outlived the orphan.
  expect([children, kept]).toEqual([2, [{ id }]])
})

test('a fresh start leaves the data of a running app, and ends a database that has outlived its process', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'wendlow-fresh-'))
  const first = await startBackend(folder)
  const { id } = await newPerson(first.url)
  // The refusal alone isn't enough, so the next line asks the running backend whether its row is
  // still there.
  expect(startFresh(folder)).toMatch(/in use by another run, whose database is process \d+/)
  expect(await operate('select id from accounts where id = $1', [id], first.url)).toEqual([{ id }])

  leaveBehind(first.pid)
  // Nobody uses the folder now, so it is emptied: the person created above is gone.
  expect(startFresh(folder)).toBe('0 accounts')
  rmSync(folder, { recursive: true, force: true })
})

test('a damaged database is told as such, and a fresh start takes it away and nothing else', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'wendlow-damaged-'))
  await (await startBackend(folder)).stop()
  const journal = join(folder, 'database/pg_wal')
  // Overwrites each journal file with zeros at its full size of 16 MB. The pattern picks the
  // segments and passes over the folder that lies beside them.
  for (const name of readdirSync(journal))
    if (/^0/.test(name)) writeFileSync(join(journal, name), Buffer.alloc(2 ** 24))
  const env = { ...process.env, BACKEND_PORT: '0', DATA_DIR: folder }
  const { stderr } = spawnSync(process.execPath, ['backend/main.ts'], { env, encoding: 'utf8' })
  expect(stderr).toMatch(/^PostgreSQL didn't start:[\s\S]*could not locate a valid checkpoint/m)

  // Two files with ordinary names, one of them right among the stored ones, and one named by a
  // UUID as uploads are. Only the last may disappear.
  const own = ['notes.txt', 'files/notes.txt'].map((name) => join(folder, name))
  const stored = join(folder, 'files', crypto.randomUUID())
  mkdirSync(join(folder, 'files'), { recursive: true })
  for (const file of [...own, stored]) writeFileSync(file, 'my own')
  // After a crash of the machine, the number that was left may be another program's.
  writeFileSync(join(folder, 'database/postmaster.pid'), `${process.pid}\n`)
  // The number in the file is this test's own process, which is alive but no database. The start
  // must neither refuse because of it nor end it.
  expect(startFresh(folder)).toBe('0 accounts')
  expect([...own, stored].map((file) => existsSync(file))).toEqual([true, true, false])
  rmSync(folder, { recursive: true, force: true })
})

test('a first start whose starter is gone ends, and a fresh one knows its folder from somebody’s own', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'wendlow-broken-off-'))
  const env = { ...process.env, BACKEND_PORT: '0', DATA_DIR: folder }
  // The `ipc` channel ties the backend to its starter; `disconnect` below looks to it as if the
  // starter had gone.
  const first = spawn(process.execPath, ['backend/main.ts'], { env, stdio: ['ignore', 'ignore', 'inherit', 'ipc'] })
  const ended = new Promise((done) => first.once('exit', done))
  // The password file appears early in a first start, so the channel is cut while the folder is
  // half made.
  while (!existsSync(join(folder, 'database-password'))) await new Promise((done) => setTimeout(done, 10))
  first.disconnect()
  await ended
  // The missing secret proves that the start really was broken off before its end.
  expect(existsSync(join(folder, 'token-secret'))).toBe(false)
  expect(startFresh(folder)).toBe('0 accounts')

  const own = mkdtempSync(join(tmpdir(), 'wendlow-own-'))
  // A folder named `database` with nothing in it isn't enough to be taken for the backend's own.
  mkdirSync(join(own, 'database'))
  expect(startFresh(own)).toContain('holds something else')
  for (const made of [folder, own]) rmSync(made, { recursive: true, force: true })
})

/** Kills a backend as if there had been nobody yet to end the database after it. Gives how many it had started. */
function leaveBehind(parent: number): number {
  // Listed before anything is killed, because orphans get another parent and could no longer be
  // found by this one.
  const children = execFileSync('ps', ['-A', '-o', 'pid=', '-o', 'ppid=', '-o', 'comm='], { encoding: 'utf8' })
    .split('\n')
    .map((line) => line.trim().split(/\s+/))
    .filter(([, of]) => Number(of) === parent)
  // The shell goes first, since it could still end the database once the backend is dead. Some
  // systems give `comm` as a whole path, which `endsWith` allows for.
  for (const [pid, , name] of children) if (name?.endsWith('sh')) process.kill(Number(pid), 'SIGKILL')
  process.kill(parent, 'SIGKILL')
  return children.length
}

/** What `npm start -- --fresh` finds in a folder, or why it doesn't start. */
function startFresh(folder: string): string {
  // Prints either the reason for not starting or the number of accounts, and exits in both cases,
  // so the caller has one text to compare.
  const run = `import { startHome, operatorKey } from './scripts/tools/backend.ts'
    const url = await startHome().catch((error) => { console.log(error.message); process.exit() })
    const asked = { method: 'POST', headers: { 'x-operator-key': operatorKey() }, body: '{"sql":"select id from accounts"}' }
    console.log((await (await fetch(url + '/operator/sql', asked)).json()).length, 'accounts')
    process.exit()`
  const env = { ...process.env, PORT: '0', BACKEND_PORT: '0', DATA_DIR: folder }
  const how = { env, encoding: 'utf8' as const }
  // The bare `--` ends Node's own options, so that `--fresh` reaches the script as an argument.
  return spawnSync(process.execPath, ['--input-type=module', '-e', run, '--', '--fresh'], how).stdout.trim()
}
