import { useState } from 'react'
import { Card, Rule } from '@/ui/notebook-kit'
import { MenuRow } from '@/ui/theme-kit'
import { CheckinSheet } from './checkin-sheet'
import { TemplatesSheet } from './templates-sheet'
import { useHostDuties } from './use-host'

type Props = { circleId: string; hasHabit: boolean }

/** What the host does in a circle, for its owner and admins. Nothing where no host posts. */
export function HostRows({ circleId, hasHabit }: Props) {
  const duties = useHostDuties()
  const [opened, setOpened] = useState<'checkin' | 'templates' | null>(null)
  if (!duties) return null
  const sheet = { circleId, hasHabit, onClose: () => setOpened(null) }
  return (
    <Card>
      <MenuRow
        icon="sunny-outline"
        label="Daily check in"
        hint="The Wendlow host asks who is in"
        onPress={() => setOpened('checkin')}
      />
      {duties.templates && (
        <>
          <Rule />
          <MenuRow
            icon="apps-outline"
            label="Bot templates"
            hint="Prayer, gym buddy, study room, book club"
            onPress={() => setOpened('templates')}
          />
        </>
      )}
      <CheckinSheet {...sheet} visible={opened === 'checkin'} duties={duties} />
      <TemplatesSheet {...sheet} visible={opened === 'templates'} />
    </Card>
  )
}
