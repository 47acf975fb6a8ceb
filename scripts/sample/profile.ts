import type { Fill } from './records.ts'
import { must } from './writing.ts'

export const fillProfile: Fill = async ({ client, id }) => {
  const profile = { display_name: 'Amina', avatar_mark: 'leaf', bio: 'Slow mornings, long walks.' }
  must(await client.from('users').update(profile).eq('id', id))
}
