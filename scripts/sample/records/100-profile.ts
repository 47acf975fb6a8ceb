import type { Fill } from '../all-records.ts'
import { dateRows } from '../dating.ts'
import { must } from '../writing.ts'

export const fill: Fill = async (me, days) => {
  const profile = {
    display_name: 'Amina',
    username: 'amina',
    avatar_mark: 'leaf',
    bio: 'Slow mornings, long walks.',
  }
  must(await me.client.from('users').update(profile).eq('id', me.id))
  // The account is as old as its records: no day page lies before it.
  await dateRows(me, 'accounts', `timestamptz '${days[0]}T06:00:00Z'`, 'id')
}
