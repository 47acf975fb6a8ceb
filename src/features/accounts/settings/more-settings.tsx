import { useEffect, useState } from 'react'
import { anyTable } from '@/core/data/backend'
import { hasPath } from '@/core/paths'
import { Card } from '@/ui/notebook-kit'
import { go, SectionLabel } from '@/ui/screen-kit'
import { LinkRow } from './link-row'

/** Once found, the routines stay for this run. */
let routinesReady = false

async function probeRoutines(uid: string): Promise<boolean> {
  const probe = (table: string) => anyTable(table).select('id').eq('user_id', uid).limit(1)
  const answers = await Promise.all([probe('routines'), probe('routine_steps')])
  return answers.every(({ error }) => !error)
}

/** What is set on screens of its own. */
export function MoreSettings({ uid }: { uid: string }) {
  const [routines, setRoutines] = useState(routinesReady)

  useEffect(() => {
    if (routinesReady || !hasPath('/routine')) return
    let here = true
    probeRoutines(uid).then(
      (ready) => {
        if (ready) routinesReady = true
        if (here) setRoutines(routinesReady)
      },
      () => {},
    )
    return () => {
      here = false
    }
  }, [uid])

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
