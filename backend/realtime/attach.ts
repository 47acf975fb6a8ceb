import type { Server } from 'node:http'
import { WebSocketServer } from 'ws'
import type { Db } from '../db.ts'
import { addressOf, isOurHost } from '../http.ts'
import { PUBLISHABLE_KEY } from '../tokens.ts'
import { readChanges } from './changes.ts'
import { Connection } from './connection.ts'
import { Rooms } from './rooms.ts'
import { endClosed } from './still-open.ts'

const LARGEST = 128 * 1024
const MOST_WAITING = 16 * 1024 * 1024
/** The client sends a sign of life every 25 seconds, or every minute while its page lies in the background. */
const SILENCE_MS = 90_000
/** So long somebody may go on hearing and being heard who was taken out of a room, or whose session was ended. */
const ASK_AGAIN_MS = 1_000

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
      let taken = 0
      client.on('message', async (data, isBinary) => {
        clearTimeout(silence)
        silence = setTimeout(end, SILENCE_MS)
        // What is read before the last is worked off would fill this process's memory, and everybody would wait behind it.
        taken++
        client.pause()
        await connection.receive(data as Buffer, isBinary)
        if (--taken === 0) client.resume()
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
    // What was written after a session's end isn't for whoever holds that phone.
    await endClosed(db, rooms)
    for (const change of await db.admin((tx) => readChanges(tx, ids))) rooms.tell(change)
  }
  const hear = (id: string) => {
    waiting.push(id)
    turn = turn.then(tellWaiting).catch((error) => console.error(error))
  }
  db.listen('live', hear).catch((error) => console.error(error))

  const clock = setInterval(() => {
    if (server.listening) turn = turn.then(() => endClosed(db, rooms)).catch((error) => console.error(error))
  }, ASK_AGAIN_MS)
  server.on('close', () => clearInterval(clock))
}
