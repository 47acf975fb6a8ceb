import { useState } from 'react'
import { View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { MenuRow } from '@/ui/theme-kit'
import { CheckinSheet } from './checkin-sheet'
import { TemplatesSheet } from './templates-sheet'
import { useHostDuties } from './use-host'

type Props = { circleId: string; hasHabit: boolean }

/** Rows for a circle's owner and admins, each with a line below it. None where no host posts. */
export function HostRows({ circleId, hasHabit }: Props) {
  const duties = useHostDuties()
  const [opened, setOpened] = useState<'checkin' | 'templates' | null>(null)
  if (!duties) return null
  const sheetOf = (one: 'checkin' | 'templates') => ({
    circleId,
    hasHabit,
    visible: opened === one,
    onClose: () => setOpened((now) => (now === one ? null : now)),
  })
  return (
    <>
      <MenuRow
        icon="sunny-outline"
        label="Daily check in"
        hint="The Wendlow host asks who is in"
        onPress={() => setOpened('checkin')}
      />
      <Line />
      {duties.templates && (
        <>
          <MenuRow
            icon="apps-outline"
            label="Bot templates"
            hint="Prayer, gym buddy, study room, book club"
            onPress={() => setOpened('templates')}
          />
          <Line />
        </>
      )}
      <CheckinSheet {...sheetOf('checkin')} duties={duties} />
      <TemplatesSheet {...sheetOf('templates')} />
    </>
  )
}

const Line = () => <View style={{ height: 1, backgroundColor: useNotebook().line }} />
