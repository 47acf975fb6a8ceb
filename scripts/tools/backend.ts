import { spawn } from 'node:child_process'
import { readdirSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { join, resolve } from 'node:path'
import { exists, ROOT } from './folders.ts'

/** What PORT, BACKEND_PORT and DATA_DIR say, for the app that a person starts for themselves. */
export const home = {
  port: Number(process.env.PORT || 8081),
  backendPort: Number(process.env.BACKEND_PORT || 54321),
  dataDir: resolve(ROOT, process.env.DATA_DIR || '.data/backend'),
}

/** Starts the local backend at home, on the data of the last time or (`--fresh`) on none. It ends with this process. */
export async function startHome(): Promise<string> {
  await free('PORT', home.port)
  await free('BACKEND_PORT', home.backendPort)
  if (process.argv.includes('--fresh')) forget(home.dataDir)
  const child = spawn(process.execPath, [join(ROOT, 'backend/main.ts')], {
    cwd: ROOT,
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
    env: { ...process.env, BACKEND_PORT: String(home.backendPort), DATA_DIR: home.dataDir },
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
      if (url) done(url)
      else process.stdout.write(text)
    })
  })
}

/** How somebody gets in: nothing is mailed here, so the codes are shown. */
export function tellWhere(url: string, backendUrl: string): void {
  console.log(`
  Wendlow is at ${url}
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

function forget(dataDir: string): void {
  if (!exists(dataDir) || readdirSync(dataDir).length === 0) return
  if (!exists(join(dataDir, 'token-secret'))) throw new Error(`${dataDir} holds something else: it stays as it is.`)
  rmSync(dataDir, { recursive: true })
}
