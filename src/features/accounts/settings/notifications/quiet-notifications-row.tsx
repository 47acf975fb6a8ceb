import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { chosenQuiet, quietServerReady, setQuiet } from '@/features/notifications/quiet-mode'
import { select, warn } from '@/ui/haptics'
import { SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine } from '@/ui/screen-kit'

/** The switch of quiet mode, for the end of a card. It shows where the server knows quiet phones. */
export function QuietNotificationsRow() {
  const look = useNotebook()
  const [on, setOn] = useState<boolean | null>(null)
  const [saving, setSaving] = useState(false)
  const [failed, setFailed] = useState(false)

  useEffect(() => {
    let live = true
    Promise.all([quietServerReady(), chosenQuiet()]).then(([ready, quiet]) => live && ready && setOn(quiet))
    return () => {
      live = false
    }
  }, [])

  if (on === null) return null

  const change = async (next: boolean) => {
    if (saving) return
    setSaving(true)
    setFailed(false)
    setOn(next)
    const saved = await setQuiet(next)
    if (saved) select()
    else warn()
    if (!saved) setOn(!next)
    setFailed(!saved)
    setSaving(false)
  }

  return (
    <View>
      <View style={[styles.rule, { backgroundColor: look.line }]} />
      <SwitchRow
        title="Hide what notifications say"
        line="Notifications on this phone will just say Wendlow and Something new. Names, messages and amounts show only inside the app."
        value={on}
        onChange={change}
      />
      <ErrorLine text={failed ? "Couldn't save that. Try again." : null} />
    </View>
  )
}

const styles = StyleSheet.create({ rule: { height: 1, marginVertical: 10 } })
