import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

/** Badges came with the pages and the pact. Two of them are on the profile. */
export const fill: Fill = async (me) => {
  for (const badge_id of ['first_page', 'pact_kept']) {
    must(await me.client.from('user_badges').update({ is_featured: true }).match({ user_id: me.id, badge_id }))
  }
}
