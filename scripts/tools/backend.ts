import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { readdirSync, readFileSync, rmdirSync, rmSync, writeFileSync } from 'node:fs'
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

export const homeBackend = `http://127.0.0.1:${home.backendPort}`

/** What lets the sample person's records be dated. Only whoever may read the data may read it. */
const keyFile = join(home.dataDir, 'operator-key')

/** Why a command doesn't reach the backend that runs at home. */
export const notThere = () =>
  new Error(
    `The app doesn't run at ${homeBackend} with the data of ${home.dataDir}. Start it first: npm start
If it was started with a BACKEND_PORT or DATA_DIR, this command wants the same.`,
  )

/** The key of the backend that runs at home. */
export function operatorKey(): string {
  if (!exists(keyFile)) throw notThere()
  return readFileSync(keyFile, 'utf8')
}

/** Starts the local backend at home, on the data of the last time or (`--fresh`) on none. It ends with this process. */
export async function startHome(): Promise<string> {
  await refuseTaken({ PORT: home.port, BACKEND_PORT: home.backendPort })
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

/** All at once: advice about one port would forget the other. */
async function refuseTaken(ports: Record<string, number>): Promise<void> {
  const taken: number[] = []
  const others: string[] = []
  for (const [setting, port] of Object.entries(ports)) {
    const isTaken = !(await isFree(port))
    if (isTaken) taken.push(port)
    others.push(`${setting}=${isTaken ? port + 1 : port}`)
  }
  if (taken.length === 0) return
  const what = taken.length > 1 ? `Ports ${taken.join(' and ')} are` : `Port ${taken[0]} is`
  throw new Error(`${what} in use. If that isn't this app already: ${others.join(' ')} npm start`)
}

function isFree(port: number): Promise<boolean> {
  return new Promise((done) => {
    const probe = createServer()
    probe.once('error', () => done(false))
    probe.listen(port, '127.0.0.1', () => probe.close(() => done(true)))
  })
}

/**
 * What a backend makes in its folder. By each of the last two the folder is known, so they go last: a first start that was broken
 * off has left a password and no secret.
 */
const MADE = ['database', 'database.new', 'operator-key', 'database-password', 'token-secret']
/** How it names what lies in `files`. */
const STORED = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/

async function forget(dataDir: string): Promise<void> {
  if (!exists(dataDir) || readdirSync(dataDir).length === 0) return
  if (!MADE.slice(-2).some((name) => exists(join(dataDir, name))))
    throw new Error(`${dataDir} holds something else: it stays as it is.`)
  await refuseInUse(join(dataDir, 'database'))
  forgetFiles(join(dataDir, 'files'))
  for (const name of MADE) rmSync(join(dataDir, name), { recursive: true, force: true })
}

/** Somebody's own files may have been there before. */
function forgetFiles(folder: string): void {
  if (!exists(folder)) return
  for (const name of readdirSync(folder)) if (STORED.test(name)) rmSync(join(folder, name))
  if (readdirSync(folder).length === 0) rmdirSync(folder)
}
