/*
 * Sets spending on hard days next to that on others, as a note that can be hidden from within.
 * Three things have to come together: the setting, the moods, and a fresh answer that today isn't
 * heavy.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { heavyDay } from '@/features/health/heavy-day'
import { ErrorLine, LinkText, Note, Soft } from '@/ui/screen-kit'
import { Hideable } from '../hideable'
import type { MoneyEntryRecord } from '../records'
import { heavyDayLine, heavyDaySpend, type MoodDay } from '../totals'
import type { Amounts } from '../use-amounts'
import type { Settings } from './use-settings'

type Props = {
  uid: string
  today: string
  entries: readonly MoneyEntryRecord[]
  moods: readonly MoodDay[] | null
  currency: string
  /** "this month", "in March". */
  span: string
  amounts: Amounts
  settings: Settings
}

/** What hard days cost beside others. It never shows on a hard day. */
export function SideBySide({ uid, today, entries, moods, currency, span, amounts, settings }: Props) {
  // Becomes true only by hiding the note here, so someone who had it off all along sees no line
  // about it.
  const [hidden, setHidden] = useState(false)
  const shows = settings.prefs?.options.showMoodLink ?? false
  const figures = shows && moods ? heavyDaySpend(entries, moods, currency) : null
  // Without figures there is no key and so nothing to look up. The day is in the key, so
  // yesterday's answer can't pass for today's. While loading, or after a failure, the note stays
  // away.
  const heavy = useLoad(
    figures ? `money-heavy-day:${uid}:${today}` : null,
    async () => ({ isHeavy: await heavyDay(uid) }),
    ['journal_entries', 'mood_checkins'],
  )
  if (hidden && !shows) return <Soft text="Hidden. You can bring it back in Money settings." style={styles.line} />
  // An earlier visit may have been on a lighter hour.
  if (!figures || !heavy.fresh || heavy.failed || heavy.data?.isHeavy !== false) return null
  // Ties the link's "Hiding" and the error line to this one save.
  const key = 'moods on the page'
  return (
    <Note title="Side by side">
      <Hideable amounts={amounts}>
        <Soft text={heavyDayLine(figures, currency, span, amounts.write)} />
      </Hideable>
      <Soft size={13} text="Just the numbers, next to each other. Wendlow doesn't judge spending." />
      <LinkText
        tone="quiet"
        label={settings.busy === key ? 'Hiding' : 'Hide this'}
        disabled={settings.busy !== null}
        onPress={async () => setHidden(await settings.save(key, { showMoodLink: false }))}
        style={styles.link}
      />
      <ErrorLine text={settings.errorAt(key)} />
    </Note>
  )
}

const styles = StyleSheet.create({ line: { marginBottom: 14 }, link: { marginTop: 4 } })
