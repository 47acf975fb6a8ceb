import type { Server } from 'node:http'
import { WebSocketServer } from 'ws'
import type { Db } from '../db.ts'
import { addressOf, isOurHost } from '../http.ts'
import { PUBLISHABLE_KEY } from '../tokens.ts'
import { readChange } from './changes.ts'
import { Connection } from './connection.ts'
import { Rooms } from './rooms.ts'

const LARGEST = 1024 * 1024
const MOST_WAITING = 16 * LARGEST
/** The client sends a sign of life every 25 seconds, or every minute while its page lies in the background. */
const SILENCE_MS = 90_000

/** Answers the client's socket on the backend's own port, and tells it of changed rows. */
export function attachRealtime(server: Server, db: Db): void {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: LARGEST })
  const rooms = new Rooms()

  server.on('upgrade', (request, socket, head) => {
    const url = addressOf(request)
    socket.on('error', () => socket.destroy())
    const isOurs = isOurHost(request) && url?.searchParams.get('apikey') === PUBLISHABLE_KEY
    if (!isOurs || url?.pathname !== '/realtime/v1/websocket') {
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
      return
    }
    sockets.handleUpgrade(request, socket, head, (client) => {
      const end = () => client.terminate()
      const connection = new Connection(db, rooms, (data) => {
        // Somebody who doesn't read must not make everybody's messages pile up here.
        if (client.bufferedAmount > MOST_WAITING) end()
        else client.send(data)
      })
      let silence = setTimeout(end, SILENCE_MS)
      client.on('message', (data, isBinary) => {
        clearTimeout(silence)
        silence = setTimeout(end, SILENCE_MS)
        connection.receive(data as Buffer, isBinary)
      })
      client.on('error', end)
      client.on('close', () => {
        clearTimeout(silence)
        connection.close()
      })
    })
  })

  const tell = async (id: string) => {
    if (!rooms.anyoneListens()) return
    const change = await db.admin((tx) => readChange(tx, id))
    if (change) rooms.tell(change)
  }
  db.listen('live', (id) => void tell(id).catch((error) => console.error(error))).catch((error) => console.error(error))
}
