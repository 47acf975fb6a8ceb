/*
 * Serves the built app's folder over HTTP to this machine. The start page is read once, given the
 * backend's addresses and kept in memory, while other files are read anew at each request. A
 * request's address is first turned into a plain path, which then leads to a file, a 404 or the
 * start page.
 */
import { readFileSync, statSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join, normalize } from 'node:path'
import { exists } from './folders.ts'
import { addressesAt } from './stand-ins.ts'

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}
/** The builder puts a hash into the names of what never changes. */
const HASHED = /[.-][0-9a-f]{32}(@\dx)?\.\w+$/

/** Serves a built browser app. Any path that isn't a file is the app's own. Port 0 takes a free one. */
export async function serveWeb(
  folder: string,
  backendUrl: string,
  port = 0,
): Promise<{ url: string; stop: () => void }> {
  const facts = { ...addressesAt(backendUrl), faith: process.env.EXPO_PUBLIC_FAITH }
  const told = `<script>window.WENDLOW=${JSON.stringify(facts)}</script>`
  // Directly after the opening tag, so the addresses are set before any script further down runs.
  const page = readFileSync(join(folder, 'index.html'), 'utf8').replace('<head>', `<head>${told}`)

  const server = createServer((request, response) => {
    const path = pathOf(request.url ?? '/')
    const file = join(folder, path)
    // `/index.html` doesn't count as a file, since the one on disk lacks the addresses.
    const isFile = path !== '/index.html' && isFileAt(file)
    // A missing `/a.png` gets a 404, while `/habits` has no extension and gets the start page.
    if (!isFile && extname(path) && path !== '/index.html') return response.writeHead(404).end()
    if (!isFile)
      return response.writeHead(200, { 'content-type': TYPES['.html'], 'cache-control': 'no-cache' }).end(page)

    const packed = /\bbr\b/.test(String(request.headers['accept-encoding'])) && exists(`${file}.br`)
    response.writeHead(200, {
      'content-type': TYPES[extname(path)] ?? 'application/octet-stream',
      'cache-control': HASHED.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache',
      vary: 'accept-encoding',
      ...(packed ? { 'content-encoding': 'br' } : {}),
    })
    response.end(readFileSync(packed ? `${file}.br` : file))
  })
  // Waits until the server listens, because with port 0 the real port is known only then. A port
  // already in use rejects.
  await new Promise<void>((done, fail) => server.once('error', fail).listen(port, '127.0.0.1', done))
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    stop: () => {
      server.close()
      // Connections still open would otherwise keep the server from closing.
      server.closeAllConnections()
    },
  }
}

/** A path may be longer than any, or hold what none may hold. */
function isFileAt(path: string): boolean {
  try {
    return statSync(path).isFile()
  } catch {
    return false
  }
}

function pathOf(address: string): string {
  try {
    // Decoding comes before normalizing, so that encoded dots are resolved too: `/a/%2e%2e%2fb`
    // becomes `/b`.
    return normalize(decodeURIComponent(new URL(address, 'http://localhost').pathname))
  } catch {
    // A malformed escape such as `%zz` throws, and the start page is served.
    return '/'
  }
}
