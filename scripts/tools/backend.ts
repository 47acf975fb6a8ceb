import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join, resolve } from 'node:path'
import { refuseInUse } from '../../backend/engine.ts'
import { exists, ROOT } from './folders.ts'

const port = Number(process.env.PORT || 8081)

/** What PORT, BACKEND_PORT and DATA_DIR say, for the app that a person starts for themselves. */
export const home = {
  port,
  /** One name for it everywhere: a browser keeps a sign-in for each. */
  url: `http://localhost:${port}`,
  backendPort: Number(process.env.BACKEND_PORT || 54321),
  dataDir: resolve(ROOT, process.env.DATA_DIR || '.data/backend'),
}

/** What lets the sample person's records be dated. Only whoever may read the data may read it. */
const keyFile = join(home.dataDir, 'operator-key')

/** The key of the backend that runs at home. */
export function operatorKey(): string {
  if (!exists(keyFile)) throw new Error('The app has not been started here yet: npm start')
  return readFileSync(keyFile, 'utf8')
}

/** Starts the local backend at home, on the data of the last time or (`--fresh`) on none. It ends with this process. */
export async function startHome(): Promise<string> {
  await free('PORT', home.port)
  await free('BACKEND_PORT', home.backendPort)
  if (process.argv.includes('--fresh')) await forget(home.dataDir)
  const key = randomBytes(24).toString('hex')
  const child = spawn(process.execPath, [join(ROOT, 'backend/main.ts')], {
    cwd: ROOT,
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
    env: { ...process.env, BACKEND_PORT: String(home.backendPort), DATA_DIR: home.dataDir, BACKEND_OPERATOR_KEY: key },
  })
  process.on('exit', () => child.kill())
  // Without it the app would only say that it is offline.
  child.on('exit', () => {
    console.error('The backend has ended.')
    process.exit(1)
  })
  return new Promise((done) => {
    child.stdout?.on('data', (text) => {
      const url = /^backend ready (\S+)$/m.exec(`${text}`)?.[1]
      if (!url) return process.stdout.write(text)
      rmSync(keyFile, { force: true })
      writeFileSync(keyFile, key, { mode: 0o600 })
      done(url)
    })
  })
}

/** How somebody gets in: nothing is mailed here, so the codes are shown. */
export function tellWhere(backendUrl: string, also = ''): void {
  console.log(`
  Wendlow is at ${home.url}${also}
  Sign in with any email address: its code appears here and at ${backendUrl}/mail
`)
}

function free(setting: string, port: number): Promise<void> {
  return new Promise((done, fail) => {
    const probe = createServer()
    probe.once('error', () => fail(new Error(`Port ${port} is in use. Another one: ${setting}=${port + 1} npm start`)))
    probe.listen(port, '127.0.0.1', () => probe.close(() => done()))
  })
}

/** What a backend makes in its folder. By the last one the folder is known, so it goes last. */
const MADE = ['database', 'database.new', 'database-password', 'files', 'operator-key', 'token-secret']

async function forget(dataDir: string): Promise<void> {
  if (!exists(dataDir) || readdirSync(dataDir).length === 0) return
  if (!exists(join(dataDir, 'token-secret'))) throw new Error(`${dataDir} holds something else: it stays as it is.`)
  await refuseInUse(join(dataDir, 'database'))
  for (const name of MADE) rmSync(join(dataDir, name), { recursive: true, force: true })
}
