import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createClient, type SupabaseClient } from '@supabase/supabase-js'

const KEY = 'local-publishable-key'

export type Backend = { url: string; key: string; pid: number; stop: () => Promise<void> }

/** A backend of its own on a free port. Its data goes with it, unless the caller gives a folder to keep. */
export async function startBackend(dataDir?: string): Promise<Backend> {
  const folder = dataDir ?? mkdtempSync(join(tmpdir(), 'wendlow-backend-'))
  // Read by `operate`, here and in the processes that the test run starts.
  process.env.BACKEND_OPERATOR_KEY ??= randomBytes(24).toString('hex')
  const child = spawn(process.execPath, ['backend/main.ts'], {
    env: { ...process.env, BACKEND_PORT: '0', BACKEND_KEY: KEY, DATA_DIR: folder, DATA_KEPT: dataDir ? '1' : '0' },
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  })
  const ended = new Promise<void>((done) => child.once('exit', () => done()))
  const url = await new Promise<string>((done, fail) => {
    let said = ''
    child.stdout?.on('data', (part) => {
      said += part
      const ready = /^backend ready (\S+)$/m.exec(said)?.[1]
      if (ready) done(ready)
    })
    ended.then(() => fail(new Error('The backend ended before it was ready')))
  })
  return {
    url,
    key: KEY,
    pid: child.pid ?? 0,
    stop: async () => {
      child.kill('SIGTERM')
      await ended
      if (!dataDir) rmSync(folder, { recursive: true, force: true })
    },
  }
}

// biome-ignore lint/suspicious/noExplicitAny: tests also ask for tables and columns that don't exist
export type Person = { client: SupabaseClient<any>; id: string; email: string; password: string }

/**
 * Signs up somebody new, as the app would: with the code that was mailed to them. They have agreed to the guidelines, so that
 * they may write to others. Who has a name has been welcomed by the app already.
 */
export async function newPerson(url = process.env.BACKEND_URL ?? '', name?: string): Promise<Person> {
  const client = createClient(url, process.env.BACKEND_KEY || KEY, {
    auth: { persistSession: false, autoRefreshToken: false },
  })
  const email = `${randomBytes(8).toString('hex')}@example.com`
  const password = randomBytes(12).toString('base64url')
  const asked = await client.auth.signInWithOtp({ email })
  if (asked.error) throw asked.error
  const mail = await (await fetch(`${url}/mail/${encodeURIComponent(email)}`)).text()
  const token = /\b\d{6}\b/.exec(mail)?.[0] ?? ''
  const { data, error } = await client.auth.verifyOtp({ email, token, type: 'signup' })
  if (error || !data.user) throw error ?? new Error('Nobody was signed in')
  const { id } = data.user
  const protectedNow = await client.auth.updateUser({ password })
  if (protectedNow.error) throw protectedNow.error
  const agreed = await client.rpc('accept_terms', { _version: 'test' })
  if (agreed.error) throw new Error(agreed.error.message)
  if (name !== undefined) {
    const named = await client
      .from('users')
      .update({ display_name: name, journey_types: ['journaling'] })
      .eq('id', id)
    if (named.error) throw new Error(named.error.message)
  }
  return { client, id, email, password }
}

/** Lets people have written on the last three days: two who both write regularly may begin a direct chat. */
export async function writeLately(...people: Person[]): Promise<void> {
  for (const { client, id } of people) {
    const pages = [0, 1, 2].map((ago) => {
      const date = new Date(Date.now() - ago * 86_400_000).toISOString().slice(0, 10)
      return { user_id: id, date, content: '<p>A day</p>' }
    })
    const { error } = await client.from('journal_entries').upsert(pages, { onConflict: 'user_id,date' })
    if (error) throw new Error(error.message)
  }
}

/** Runs one SQL statement as the operator, for what the app itself can't bring about. */
export function operate<T = Record<string, unknown>>(sql: string, params: unknown[] = [], url?: string): Promise<T[]> {
  return askOperator<T>('sql', { sql, params }, url)
}

/** Sends requests while the rows of an operator's statement are held, so that all of them meet there at one moment. */
export async function whileHeld<T>(sql: string, params: unknown[], requests: () => PromiseLike<T>): Promise<T> {
  const held = operate(`with held as (${sql}) select pg_sleep(0.5) from (select count(*) from held) rows`, params)
  await new Promise((done) => setTimeout(done, 150))
  const answers = await requests()
  await held
  return answers
}

/** Does at once what the server does every few seconds. */
export async function runDue(url?: string): Promise<void> {
  const failures = await askOperator<string>('due', {}, url)
  if (failures.length > 0) throw new Error(failures.join('\n'))
}

async function askOperator<T>(what: string, body: object, url = process.env.BACKEND_URL ?? ''): Promise<T[]> {
  const answer = await fetch(`${url}/operator/${what}`, {
    method: 'POST',
    headers: { 'x-operator-key': process.env.BACKEND_OPERATOR_KEY ?? '' },
    body: JSON.stringify(body),
  })
  const answered = await answer.json()
  if (!answer.ok) throw new Error(answered.message)
  return answered
}
