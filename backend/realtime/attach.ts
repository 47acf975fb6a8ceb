import type { Server } from 'node:http'
import { WebSocketServer } from 'ws'
import type { Db } from '../db.ts'
import { addressOf, isOurHost } from '../http.ts'
import { PUBLISHABLE_KEY } from '../tokens.ts'
import { readChanges } from './changes.ts'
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

  // Rows are told in the order in which they were written: what comes while some are being read waits for the next turn.
  let waiting: string[] = []
  let turn = Promise.resolve()
  const tellWaiting = async () => {
    const ids = waiting
    waiting = []
    if (ids.length === 0 || !rooms.anyoneListens()) return
    for (const change of await db.admin((tx) => readChanges(tx, ids))) rooms.tell(change)
  }
  const hear = (id: string) => {
    waiting.push(id)
    turn = turn.then(tellWaiting).catch((error) => console.error(error))
  }
  db.listen('live', hear).catch((error) => console.error(error))
}
