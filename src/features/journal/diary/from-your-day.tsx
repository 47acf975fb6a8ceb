/*
 * Loads a short summary of the day and its latest check-in, and draws each as something to press.
 * useDayGlance holds the loaded glance and the screen passes it on: FromYourDay links the summary
 * to the day page, and UseCheckinLink offers the check-in's mood for the diary page.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { outboxOf } from '@/core/data/outbox'
import { hiddenFilter, summaryLine, uncountedKinds } from '@/core/day/day-lines'
import { knownDaySettings } from '@/core/day/day-settings'
import { clockTime } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { type CheckinRow, listCheckins, withWaiting } from '@/features/moods/checkin-store'
import { isMood, MOOD_LABEL } from '@/features/moods/mood-rules'
import { Icon } from '@/ui/icon'
import { Folding } from '@/ui/motion/folding'
import { Gliding } from '@/ui/motion/gliding'
import { appear } from '@/ui/motion/tokens'
import { Pressable } from '@/ui/pressable'
import { go } from '@/ui/screen/navigation'
import { LinkText } from '@/ui/screen/words'
import { loadDayItems } from '../day-items'

type Glance = { summary: string; latest: CheckinRow | null; loading: boolean }

const NOTHING: Glance = { summary: '', latest: null, loading: false }

/** What the day page gathered, in one line, and the day's latest check-in. A failure shows nothing. */
export function useDayGlance(userId: string, date: string): Glance {
  // Starts as loading, which keeps the room open. Both ways the load can end set it to false, and
  // the room folds if there is nothing to say.
  const [glance, setGlance] = useState<Glance>({ ...NOTHING, loading: true })
  useEffect(() => {
    if (!userId || !date) return
    // Set by the cleanup, so that a late answer for an earlier person or day can't replace the
    // present one.
    let over = false
    loadGlance(userId, date).then(
      (loaded) => over || setGlance(loaded),
      () => over || setGlance(NOTHING),
    )
    return () => {
      over = true
    }
  }, [userId, date])
  return glance
}

async function loadGlance(userId: string, date: string): Promise<Glance> {
  // Read first: what is sent meanwhile is among the stored ones.
  const waiting = await outboxOf(userId)
  // The three reads run side by side. If one rejects, the whole glance does, and the hook falls
  // back to NOTHING.
  const [{ hidden_kinds }, checkins, { items }] = await Promise.all([
    knownDaySettings(userId),
    listCheckins(userId, date),
    loadDayItems(userId, date, uncountedKinds()),
  ])
  const summary = summaryLine(hiddenFilter(items, hidden_kinds))
  // The outbox is read per person and not per day, so waiting check-ins of other days are passed
  // over here. find takes the first match, which is the latest only as long as withWaiting puts
  // the newest first.
  const latest = withWaiting(checkins.rows, waiting).find(({ local_date }) => local_date === date) ?? null
  return { summary, latest, loading: false }
}

/** Has its room from the start, so that it comes without a jump. Without anything to say the room folds away. */
export function FromYourDay({ glance: { summary, loading }, date }: { glance: Glance; date: string }) {
  const look = useNotebook()
  const href = `/day?date=${date}`
  // The line is a link as a whole, so it isn't drawn if hasPath turns its address down.
  const says = summary !== '' && hasPath(href)
  return (
    <Folding folded={!says && !loading}>
      <View style={styles.room}>
        {says && (
          <Gliding entering={appear()}>
            <Pressable
              role="link"
              hitSlop={6}
              onPress={() => go(href)}
              style={({ pressed }) => [styles.row, pressed && styles.pressed]}
            >
              <Icon name="today-outline" size={16} color={look.inkSoft} />
              <Text numberOfLines={1} style={face(look, 'regular', 13.5, { ...styles.line, color: look.inkSoft })}>
                <Text style={face(look, 'semibold', 13.5)}>From your day: </Text>
                {summary}
              </Text>
              <Icon name="chevron-forward" size={14} color={look.inkFaint} />
            </Pressable>
          </Gliding>
        )}
      </View>
    </Folding>
  )
}

export function UseCheckinLink({ latest, onUse }: { latest: CheckinRow | null; onUse: (mood: string) => void }) {
  if (!latest) return null
  // A mood outside the known ones has no label and is shown by its stored word. onUse gets the
  // stored word in both cases, not the label.
  const mood = isMood(latest.mood) ? MOOD_LABEL[latest.mood] : latest.mood
  return <LinkText label={`Use ${clockTime(latest.at)} check in: ${mood}`} onPress={() => onUse(latest.mood)} />
}

const styles = StyleSheet.create({
  room: { minHeight: 32, marginBottom: 2, justifyContent: 'center' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 32 },
  pressed: { opacity: 0.75 },
  line: { flex: 1, lineHeight: 19 },
})
