/*
 * Lists links to settings that have their own screens, and shows nothing if none can be reached.
 * The routine link also needs the server to have the tables behind it, which findRoutines asks
 * through useLoad.
 */
import { anyTable } from '@/core/data/backend'
import { useLoad } from '@/core/data/use-load'
import { hasPath } from '@/core/paths'
import { Card } from '@/ui/notebook-kit'
import { go, SectionLabel } from '@/ui/screen-kit'
import { LinkRow } from './link-row'

/** Rejects where the server has none, or can't tell. */
async function findRoutines(uid: string): Promise<true> {
  const probe = (table: string) => anyTable(table).select('id').eq('user_id', uid).limit(1)
  const answers = await Promise.all([probe('routines'), probe('routine_steps')])
  // Only an error counts as "not there". A person without a single routine gets an empty answer,
  // and the link is still offered.
  for (const { error } of answers) if (error) throw error
  return true
}

/** What is set on screens of its own. */
export function MoreSettings({ uid }: { uid: string }) {
  // Without a user or the routine screen, there is no key to load under.
  const key = uid && hasPath('/routine') ? `finds-routines:${uid}` : null
  // Once found, they stay.
  const routines = useLoad(key, () => findRoutines(uid), [], 'finds-routines').data

  const links = [
    { label: 'Health and Health Connect', path: '/health' },
    ...(routines ? [{ label: 'Routine reminders', path: '/routine' }] : []),
  ].filter(({ path }) => hasPath(path))
  if (links.length === 0) return null
  return (
    <>
      <SectionLabel text="More settings" />
      <Card>
        {links.map(({ label, path }) => (
          <LinkRow key={path} label={label} onPress={() => go(path)} />
        ))}
      </Card>
    </>
  )
}
