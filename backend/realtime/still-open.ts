import type { Db } from '../db.ts'
import { hasEnded, type Rooms } from './rooms.ts'

/**
 * Ends the channels that aren't open to their listeners any more: sessions end, people leave circles and block each other while
 * they listen. It is asked by this server's clock, as a client may never show another sign of life.
 */
export async function endClosed(db: Db, rooms: Rooms): Promise<void> {
  const channels = rooms.all()
  if (channels.length === 0) return
  const closed = await db.admin((tx) =>
    tx.query<{ at: number }>(
      `select at from unnest($1::text[], $2::uuid[], $3::uuid[], $4::boolean[]) with ordinality c (topic, who, session, is_room, at)
       where not exists (select from auth.sessions where id = session and user_id = who)
         or not coalesce(private.may_enter(topic, who), not is_room)`,
      [
        channels.map(({ topic }) => topic.replace(/^realtime:/, '')),
        channels.map(({ claims }) => claims.sub),
        channels.map(({ claims }) => claims.session_id),
        channels.map(({ isRoom }) => isRoom),
      ],
    ),
  )
  const isClosed = new Set(closed.map(({ at }) => channels[at - 1]))
  for (const channel of channels) if (isClosed.has(channel) || hasEnded(channel.claims)) channel.end()
}
