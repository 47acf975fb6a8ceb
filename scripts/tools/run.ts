import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { ROOT } from './folders.ts'

export type Done = { ok: boolean; said: string }

/** `show` lets what goes to the program's error stream through at once, which is where Jest tells how it gets on. */
type How = { env?: Record<string, string>; cwd?: string; show?: 'errors' }

/** Runs a program of the packages, or a script of ours, and keeps what it says. It ends with this process. */
export function run(file: string, args: string[] = [], how: How = {}): Promise<Done> {
  const { env, cwd = ROOT, show } = how
  const child = spawn(process.execPath, [join(ROOT, file), ...args], {
    cwd,
    stdio: ['ignore', 'pipe', show ? 'inherit' : 'pipe'],
    env: { ...process.env, ...env },
  })
  const end = () => child.kill()
  process.on('exit', end)
  const parts: Buffer[] = []
  child.stdout?.on('data', (part) => parts.push(part))
  child.stderr?.on('data', (part) => parts.push(part))
  return new Promise((done) => {
    child.on('close', (code) => {
      process.off('exit', end)
      done({ ok: code === 0, said: Buffer.concat(parts).toString().trim() })
    })
  })
}
