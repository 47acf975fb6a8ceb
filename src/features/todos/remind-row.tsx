import { useState } from 'react'
import { View } from 'react-native'
import type { Places } from '@/core/places'
import { QuietButton } from '@/ui/notebook-kit'
import { useRemindReady } from './remind-ready'
import { RemindAtTimeSheet } from './remind-sheet'

/** On a habit's page: reminds of it once. */
export function RemindRow({ habitId, name }: Places['habit']) {
  const ready = useRemindReady()
  const [open, setOpen] = useState(false)
  if (!ready) return null
  return (
    <View style={{ marginBottom: 14 }}>
      <QuietButton label="Remind me at a time" icon="alarm-outline" onPress={() => setOpen(true)} />
      <RemindAtTimeSheet
        visible={open}
        title={name}
        link={{ kind: 'habit', id: habitId }}
        onClose={() => setOpen(false)}
      />
    </View>
  )
}
