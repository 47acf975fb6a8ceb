/*
 * Leaves spoken notes in a circle and in a private chat, all with the same recording. For each
 * note the sound is uploaded by the sample person, moved to the sender's place in storage, and
 * then given a row that points there. The circle and the chat must exist already, as nothing here
 * makes them.
 */
import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

/** Who spoke, how many minutes ago, and for how long. All hum the same three seconds. */
type Said = [who: string, minutesAgo: number, seconds: number]

const CREW: Said[] = [
  ['Daniel Okonkwo', 2880, 6.2],
  ['me', 2876, 3.1],
  ['Sara Malik', 1490, 11.8],
  ['Yusuf Rahman', 190, 4],
  ['Sara Malik', 187, 31],
  ['me', 180, 2.6],
]
const SARA: Said[] = [
  ['Sara Malik', 1600, 8.4],
  ['me', 1597, 5],
  ['Sara Malik', 25, 3.2],
]

/** Walkie notes of the sample person's circle, and of their chat with a friend. */
export const fill: Fill = async (me) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const run = <T>(sql: string, params: unknown[]) => operate<T>(sql, params, url)
  // Resolved from the working directory, so the script has to be started at the root of the
  // project.
  const voice = readFileSync(resolve('scripts/sample/voice.m4a'))
  const bucket = me.client.storage.from('walkie-notes')

  // Table and column become part of the SQL text, so they must be fixed names from the code.
  const speak = async (table: string, column: string, place: string, notes: Said[]) => {
    const people = await run<{ id: string; name: string }>('select id, display_name as name from accounts', [])
    const folder = table === 'walkie_notes' ? place : `dm/${place}`
    for (const [who, ago, seconds] of notes) {
      const sender = who === 'me' ? me.id : people.find(({ name }) => name === who)?.id
      const id = randomUUID()
      // In circle c, Sara's note n moves from c/me/n.m4a to c/sara/n.m4a, with ids in place of the
      // names. For one's own notes both paths are the same.
      const [mine, path] = [me.id, sender].map((of) => `${folder}/${of}/${id}.m4a`)
      must(await bucket.upload(mine as string, voice, { contentType: 'audio/mp4' }))
      // Only they themselves could have put it there.
      await run('update storage.objects set name = $2, owner = $3 where name = $1', [mine, path, sender])
      // The length comes from the list, not from the sound: 11.8 seconds are stored as 11800.
      await run(
        `insert into ${table} (id, ${column}, sender_id, duration_ms, path, created_at)
         values ($1, $2, $3, $4, $5, now() - make_interval(mins => $6))`,
        [id, place, sender, seconds * 1000, path, ago],
      )
    }
  }
  const [crew] = await run<{ id: string }>(
    `select c.id from circles c join circle_members m on m.circle_id = c.id where m.user_id = $1 and c.name = 'Morning crew'`,
    [me.id],
  )
  // Pairs the person's membership with the others of the same conversation, and keeps the one
  // where Sara is.
  const [talk] = await run<{ id: string }>(
    `select c.conversation_id as id from conversation_members c
     join conversation_members other using (conversation_id) join accounts a on a.id = other.user_id
     where c.user_id = $1 and a.display_name = 'Sara Malik'`,
    [me.id],
  )
  await speak('walkie_notes', 'circle_id', crew?.id ?? '', CREW)
  await speak('dm_walkie_notes', 'conversation_id', talk?.id ?? '', SARA)
}
