/*
 * Loads the stored choice once when it appears and saves each change at once. The switch moves
 * before the save is done and goes back if it fails.
 */
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { loadBluntReminders, saveBluntReminders } from '@/features/today/evening/evening-nudge'
import { SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine } from '@/ui/screen-kit'

/** The tone of the evening nudge, from its next laying on. */
export function BluntRemindersRow() {
  // Null until the stored value is known. The switch then looks off but is disabled, so nobody
  // changes a value not yet read.
  const [on, setOn] = useState<boolean | null>(null)
  const [failed, setFailed] = useState(false)

  useEffect(() => {
    // Keeps a late answer from setting state after the row is gone.
    let live = true
    loadBluntReminders().then((stored) => live && setOn(stored))
    return () => {
      live = false
    }
  }, [])

  const change = (next: boolean) => {
    setOn(next)
    setFailed(false)
    saveBluntReminders(next).catch(() => {
      setOn(!next)
      setFailed(true)
    })
  }

  return (
    <View>
      <SwitchRow
        title="Blunt reminders"
        line="The evening reminder can be direct about a plan that is behind. Only on a day your mood is good. Off means it is always gentle."
        value={on ?? false}
        disabled={on === null}
        onChange={change}
      />
      <ErrorLine text={failed ? "That didn't save. Try again." : null} />
    </View>
  )
}
