import { spawn, spawnSync } from 'node:child_process'
import { copyFileSync, existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

/**
 * What every npm command runs first: installs the packages if they are missing or were changed, then runs the script
 * of that name. It runs on any Node from 20 on, before there are packages; the scripts run on the Node among them.
 */
const scripts = dirname(fileURLToPath(import.meta.url))
const root = join(scripts, '..')
const lock = join(root, 'package-lock.json')
const installed = join(root, 'node_modules/.wendlow-lock.json')
const node = join(root, 'node_modules/node/bin/node')

function isInstalled() {
  return existsSync(node) && existsSync(installed) && readFileSync(installed).equals(readFileSync(lock))
}

if (!isInstalled()) {
  console.log('Installing the packages …')
  const npm = process.env.npm_execpath
  const [command, first] = npm ? [process.execPath, [npm]] : ['npm', []]
  const { status } = spawnSync(command, [...first, 'ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: ['ignore', 'inherit', 'inherit'],
  })
  if (status !== 0) process.exit(status || 1)
  copyFileSync(lock, installed)
}

const [name, ...rest] = process.argv.slice(2)
const child = spawn(node, [join(scripts, `${name}.ts`), ...rest], { cwd: root, stdio: 'inherit' })
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal))
child.on('exit', (code, signal) => process.exit(signal ? 1 : code))
