import './tools/manners.ts'
import { spawn } from 'node:child_process'
import { cpSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { webFonts } from './fonts/web-fonts.ts'
import { home, startHome, tellWhere } from './tools/backend.ts'
import { ROOT } from './tools/folders.ts'
import { environmentAt } from './tools/stand-ins.ts'

// The development server over the local backend: a saved file is on the screen a moment later.
const [backendUrl, fonts] = await Promise.all([startHome(), webFonts('all')])
const served = join(ROOT, 'public/fonts')
rmSync(served, { recursive: true, force: true })
cpSync(fonts, served, { recursive: true })

const expo = spawn(
  process.execPath,
  [join(ROOT, 'node_modules/expo/bin/cli'), 'start', '--port', String(home.port), '--localhost'],
  {
    cwd: ROOT,
    stdio: 'inherit',
    env: { ...process.env, ...environmentAt(backendUrl), EXPO_NO_TELEMETRY: '1' },
  },
)
process.on('exit', () => expo.kill())
expo.on('exit', (code) => process.exit(code ?? 0))

while (!(await answers(`${home.url}/status`))) await new Promise((done) => setTimeout(done, 200))
tellWhere(backendUrl, ' (its first page is bundled when you open it, which takes a while)')

async function answers(address: string): Promise<boolean> {
  return fetch(address).then(
    (response) => response.ok,
    () => false,
  )
}
