import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { chosenQuiet, quietServerReady, setQuiet } from '@/features/notifications/quiet-mode'
import { select } from '@/ui/haptics'
import { SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine, useLastPress } from '@/ui/screen-kit'

const PHONE = 'this phone'

/** The switch of quiet mode, for the end of a card. It shows where the server knows quiet phones. */
export function QuietNotificationsRow() {
  const look = useNotebook()
  const [on, setOn] = useState<boolean | 'missing' | null>(null)
  const last = useLastPress<boolean>('quiet notifications', {
    failed: "Couldn't save that. Try again.",
    stored: (_phone, quiet) => setOn(quiet),
  })

  useEffect(() => {
    let live = true
    Promise.all([quietServerReady(), chosenQuiet()]).then(([ready, quiet]) => live && setOn(ready ? quiet : 'missing'))
    return () => {
      live = false
    }
  }, [])

  // Its room: nothing below it moves when the server has answered.
  if (on === null) return <View style={styles.waiting} />
  if (on === 'missing') return null

  const change = async (next: boolean) => {
    const stored = await last.press(PHONE, on, next, setQuiet)
    if (stored !== undefined && stored !== on) select()
  }

  return (
    <View>
      <View style={[styles.rule, { backgroundColor: look.line }]} />
      <SwitchRow
        title="Hide what notifications say"
        line="Notifications on this phone will just say Wendlow and Something new. Names, messages and amounts show only inside the app."
        value={last.shown(PHONE, on)}
        onChange={change}
      />
      <ErrorLine text={last.errorOf(PHONE)} />
    </View>
  )
}

const styles = StyleSheet.create({
  waiting: { height: 112 },
  rule: { height: 1, marginVertical: 10 },
})
