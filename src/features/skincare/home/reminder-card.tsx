import { StyleSheet, View } from 'react-native'
import { type Answer, withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { hourLabel } from '@/core/days'
import { kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { askForReminders } from '@/features/notifications/nudges'
import { useOnceAllowed } from '@/features/notifications/use-refused'
import { noticePermission } from '@/platform/notifications'
import { Card, Chip, SwitchRow } from '@/ui/notebook-kit'
import { ChipRow, DayChips, ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import {
  loadSkinPhotoNudge,
  type SkinPhotoNudge,
  saveSkinPhotoNudge,
  skinPhotoNudgeLine,
  syncSkinPhotoNudge,
} from '../photo-reminder'

const HOURS = [8, 9, 12, 18, 21]
const LATER = 'Saved. The reminder could not be set just now. It tries again when you open Skincare.'

/** Whether the phone is known to refuse. */
const isRefused = async () => {
  const permission = await noticePermission().catch(() => null)
  return permission !== null && !permission.granted
}

type Reminder = { nudge: SkinPhotoNudge; refused: boolean }

async function loadReminder(uid: string): Promise<Answer<Reminder>> {
  const loaded = await loadSkinPhotoNudge()
  if (loaded.state !== 'ready') return loaded
  const nudge = loaded.value
  const refused = nudge.on && !(await syncSkinPhotoNudge(uid)) && (await isRefused())
  return { state: 'ready', value: { nudge, refused } }
}

/** A photo of the skin each week: whether, on which day and when the phone reminds of it. */
export function ReminderCard({ uid }: { uid: string }) {
  const look = useNotebook()
  const load = useLoad(uid ? `skin-photo-reminder:${uid}` : null, () => loadReminder(uid))
  const action = useAction()
  useOnceAllowed(load.data?.state === 'ready' && load.data.value.refused, load.reload)
  if (load.data?.state !== 'ready') return null
  const { nudge, refused } = load.data.value
  const busy = action.busy !== null

  const show = (next: Partial<Reminder>) => load.change((shown) => withValue(shown, (value) => ({ ...value, ...next })))
  const change = async (part: Partial<SkinPhotoNudge>) => {
    if (busy) return
    const next = { ...nudge, ...part }
    let line: string | null = null
    show({ nudge: next })
    const saved = await action.run(
      'reminder',
      async () => {
        if (next.on && !nudge.on) await askForReminders()
        const answer = await saveSkinPhotoNudge(next)
        if (answer.state !== 'ready') return answer
        const laid = await syncSkinPhotoNudge(uid)
        const off = !laid && next.on && (await isRefused())
        if (!laid && !off) line = LATER
        show({ refused: off })
        return answer
      },
      { failed: "That didn't save. Try again." },
    )
    if (!saved) show({ nudge })
    else if (line) action.say(line)
  }
  return (
    <Card>
      <SwitchRow
        title="Remind me to take a skin photo"
        line={nudge.on ? skinPhotoNudgeLine(nudge) : undefined}
        value={nudge.on}
        disabled={busy}
        onChange={(on) => change({ on })}
      />
      {nudge.on && (
        <View style={styles.when}>
          <Text style={kicker(look)}>Day</Text>
          <DayChips
            value={[nudge.weekday]}
            disabled={busy}
            onChange={(days) => {
              const weekday = days.find((day) => day !== nudge.weekday)
              if (weekday !== undefined) void change({ weekday })
            }}
          />
          <Text style={[kicker(look), styles.time]}>Time</Text>
          <ChipRow>
            {HOURS.map((hour) => (
              <Chip
                small
                key={hour}
                label={hourLabel(hour)}
                selected={nudge.hour === hour && nudge.minute === 0}
                disabled={busy}
                onPress={() => change({ hour, minute: 0 })}
              />
            ))}
          </ChipRow>
          {refused && (
            <Soft text="Notifications are off for Wendlow. Turn them on in your phone's settings to get this reminder." />
          )}
        </View>
      )}
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({ when: { gap: 8, marginTop: 14 }, time: { marginTop: 6 } })
