/*
 * Shows a row for each of the first few days whose page is neither saved nor on its way. It begins
 * with the days that were found last, then asks `daysToSave` on each visit and whenever a draft or
 * the outbox changes.
 */
import { useCallback, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { onDraftKept } from '@/core/data/long-words/own-draft'
import { onOutboxChange } from '@/core/data/outbox'
import { useVisit } from '@/core/use-visit'
import { PageRow } from '@/ui/offline-notices'
import { daysToSave, knownDaysToSave } from './unsaved-days'

const MOST_PAGES = 3

/**
 * Pages that were written and never saved, today's too: whoever closed it finds their words again. `only`: of this day
 * alone.
 */
export function UnsavedPages({ uid, only, style }: { uid: string; only?: string; style?: StyleProp<ViewStyle> }) {
  const [days, setDays] = useState(() => knownDaysToSave(uid))
  useVisit(
    useCallback(() => {
      // Set when the visit ends or `uid` changes: an answer that comes later is dropped and can't
      // show one person's days to another.
      let over = false
      const look = () => void daysToSave(uid).then((found) => over || setDays(found))
      const stops = [onDraftKept(look), onOutboxChange(look)]
      look()
      return () => {
        over = true
        for (const stop of stops) stop()
      }
    }, [uid]),
  )
  // Filtered before the list is cut to `MOST_PAGES`, so the day in `only` is found even behind
  // three newer ones.
  const told = days.filter((day) => !only || day === only)
  if (told.length === 0) return null
  return (
    <View style={[styles.block, style]}>
      {told.slice(0, MOST_PAGES).map((day) => (
        <PageRow key={day} date={day} icon="create-outline" said="isn't saved yet" advice="Open it to save it." />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({ block: { gap: 12 } })
