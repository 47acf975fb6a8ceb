/*
 * Lays out the phone's reminder settings: the writing reminder, the evening nudge, its tone, and
 * the quiet hours. Values and changes go through useNotificationSettings, except for
 * BluntRemindersRow, which loads and saves its own. An hour picker is there only while its switch
 * is on. Cards placed by other features stand between the rows, handed the user's id.
 */
import { StyleSheet, View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { MAX_PER_DAY, quietNote } from '@/features/notifications/nudge-rules'
import { formatHour } from '@/features/notifications/writing-rules'
import { Card, Rule, SwitchRow } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import { SectionLabel } from '@/ui/screen-kit'
import { BluntRemindersRow } from './blunt-reminders-row'
import { HourPicker } from './hour-picker'
import { useNotificationSettings } from './use-notification-settings'

/**
 * Midnight is last because it follows 23 in the evening. This list and the next have no hour in
 * common, so a start and an end picked here can't be equal. The shortest quiet time is 0 to 5,
 * five hours, and the longest 19 to 10, fifteen.
 */
const QUIET_FROM = [19, 20, 21, 22, 23, 0]
const QUIET_UNTIL = [5, 6, 7, 8, 9, 10]
/**
 * Written as a word up to two. A higher limit has no word in the list, so 3 would show as the
 * number itself.
 */
const COUNT = ['no', 'one', 'two'][MAX_PER_DAY] ?? MAX_PER_DAY

/** The settings' block for what this phone reminds of, and when. */
export function NotificationsSettings() {
  const look = useNotebook()
  // Goes into quietNote with the chosen hour and the quiet hours, so the note under a picker is
  // worked out anew when one of them changes.
  const today = useToday()
  const uid = useUserId()
  // The writing and evening changes take the switch first and the hour second. Flipping a switch
  // passes no hour, and picking an hour passes true, as the picker is only visible while that
  // reminder is on. changeQuiet takes just the part that changed: on, start or end.
  const { settings, refused, changeWriting, changeEvening, changeQuiet } = useNotificationSettings()
  // Until there are settings the whole block is left out, heading included, so no switch shows a
  // value that was never read.
  if (!settings) return null
  const { writing, evening, quiet } = settings
  return (
    <View>
      <SectionLabel text="Notifications" />
      <Card style={styles.card}>
        <SwitchRow
          title="Daily writing reminder"
          line="A gentle nudge to write today's page."
          value={writing.on}
          onChange={(on) => changeWriting(on)}
        />
        {writing.on && (
          <HourPicker
            label="Remind me at"
            hour={writing.hour}
            note={quietNote(writing.hour, quiet, today)}
            onPick={(hour) => changeWriting(true, hour)}
          />
        )}
        {refused && (
          <Text aria-live="polite" style={face(look, 'medium', 13.5, { ...styles.refused, color: look.danger })}>
            Notifications are off for Wendlow in your phone settings. Turn them on there to use these.
          </Text>
        )}
        <Rule />
        <SwitchRow
          title="Evening nudge"
          line="One line about your day and plans, only when there is something true to say."
          value={evening.on}
          onChange={(on) => changeEvening(on)}
        />
        {evening.on && (
          <HourPicker
            label="Send it at"
            hour={evening.hour}
            note={quietNote(evening.hour, quiet, today)}
            onPick={(hour) => changeEvening(true, hour)}
          />
        )}
        <Rule />
        <BluntRemindersRow />
        <PlacedCards place="notification settings" facts={{ uid }} order={['weekly review', 'your week']} />
        <Rule />
        <SwitchRow
          title="Quiet hours"
          line={
            quiet.on
              ? `Nothing from ${formatHour(quiet.start)} to ${formatHour(quiet.end)}.`
              : 'Nudges may come at any hour.'
          }
          value={quiet.on}
          onChange={(on) => changeQuiet({ on })}
        />
        {quiet.on && (
          <>
            <HourPicker
              label="Quiet from"
              hour={quiet.start}
              hours={QUIET_FROM}
              onPick={(start) => changeQuiet({ start })}
            />
            <HourPicker label="Until" hour={quiet.end} hours={QUIET_UNTIL} onPick={(end) => changeQuiet({ end })} />
          </>
        )}
        <PlacedCards place="notification settings below" facts={{ uid }} order={['routines']} />
      </Card>
      <Text style={face(look, 'regular', 13, { ...styles.cap, color: look.inkSoft })}>
        Wendlow sends at most {COUNT} nudges a day. On a day with an evening nudge, it stands in for the writing
        reminder.
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { marginBottom: 10 },
  refused: { lineHeight: 19, marginTop: 10 },
  cap: { lineHeight: 18, marginBottom: 14 },
})
