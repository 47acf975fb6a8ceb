import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'

/** What an operator may switch on is on. */
export const fill: Fill = async (me) => {
  const { supabaseUrl } = me.client as unknown as { supabaseUrl: string }
  await operate(
    `insert into app_config (key, value) values ('feature.photo_estimates.enabled', 'true') on conflict do nothing`,
    [],
    supabaseUrl,
  )
}
