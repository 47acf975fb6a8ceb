import { type ChildProcess, spawn } from 'node:child_process'
import { join } from 'node:path'
import { ROOT } from './folders.ts'

export type Backend = { url: string; stop: () => Promise<void> }

/** Starts the local backend as a process of its own. It ends with this process. */
export async function runBackend(dataDir: string, port: number): Promise<Backend> {
  const child = spawn(process.execPath, [join(ROOT, 'backend/main.ts')], {
    cwd: ROOT,
    stdio: ['ignore', 'pipe', 'inherit'],
    env: { ...process.env, BACKEND_PORT: String(port), DATA_DIR: dataDir },
  })
  process.on('exit', () => child.kill())
  return { url: await readyAddress(child), stop: () => ended(child) }
}

function readyAddress(child: ChildProcess): Promise<string> {
  return new Promise((done, fail) => {
    let said = ''
    child.stdout?.on('data', (text) => {
      said += text
      const url = /backend ready (\S+)/.exec(said)?.[1]
      if (url) done(url)
    })
    child.on('exit', (code) => fail(new Error(`The backend ended at its start (${code}).`)))
  })
}

async function ended(child: ChildProcess): Promise<void> {
  if (child.exitCode !== null) return
  const end = new Promise((done) => child.once('exit', done))
  child.kill()
  await end
}
