import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { dateRows } from '../dating.ts'
import { must } from '../writing.ts'

const named = (place: number) => (place === 1 ? 'amina' : `amina${place}`)

export const fill: Fill = async (me, days) => {
  // Whoever asks for a second sample beside the first gets another name for it.
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const taken = await operate<{ username: string }>("select username from accounts where username ~ '^amina'", [], url)
  const names = new Set(taken.map(({ username }) => username))
  const place = Array.from({ length: names.size + 1 }, (_, n) => n + 1).find((n) => !names.has(named(n))) ?? 1

  const profile = {
    display_name: 'Amina',
    username: named(place),
    avatar_mark: 'leaf',
    bio: 'Slow mornings, long walks.',
  }
  must(await me.client.from('users').update(profile).eq('id', me.id))
  // The account is as old as its records: no day page lies before it.
  await dateRows(me, 'accounts', `timestamptz '${days[0]}T06:00:00Z'`, 'id')
}
