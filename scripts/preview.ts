import './tools/manners.ts'
import { home, startHome, tellWhere } from './tools/backend.ts'
import { webBuild } from './tools/builds.ts'
import { serveWeb } from './tools/web-server.ts'

// The built browser app over the local backend.
console.log('Building the app for the browser …')
const [folder, backendUrl] = await Promise.all([webBuild(), startHome()])
await serveWeb(folder, backendUrl, home.port)
tellWhere(backendUrl)
