import { join } from 'node:path'
import { runBackend } from './tools/backend.ts'
import { ROOT } from './tools/folders.ts'
import { webBuild } from './tools/web-build.ts'
import { serveWeb } from './tools/web-server.ts'

console.log('Building the app for the browser …')
const folder = await webBuild()
const dataDir = process.env.DATA_DIR || join(ROOT, '.data/backend')
const backend = await runBackend(dataDir, Number(process.env.BACKEND_PORT ?? 54321))
const web = await serveWeb(folder, backend.url, Number(process.env.PORT ?? 8081))
console.log(`Wendlow is at ${web.url}`)

process.on('SIGINT', () => process.exit(0))
process.on('SIGTERM', () => process.exit(0))
