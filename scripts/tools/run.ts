import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { ROOT } from './folders.ts'

export type Done = { ok: boolean; said: string }

/** Runs a program of the packages, or a script of ours, and keeps what it says. It ends with this process. */
export function run(file: string, args: string[] = [], env: Record<string, string> = {}, cwd = ROOT): Promise<Done> {
  const child = spawn(process.execPath, [join(ROOT, file), ...args], {
    cwd,
    stdio: ['ignore', 'pipe', 'pipe'],
    env: { ...process.env, ...env },
  })
  const end = () => child.kill()
  process.on('exit', end)
  const parts: Buffer[] = []
  child.stdout.on('data', (part) => parts.push(part))
  child.stderr.on('data', (part) => parts.push(part))
  return new Promise((done) => {
    child.on('close', (code) => {
      process.off('exit', end)
      done({ ok: code === 0, said: Buffer.concat(parts).toString().trim() })
    })
  })
}
