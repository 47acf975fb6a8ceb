import { useCallback, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { onDraftKept } from '@/core/data/long-words/own-draft'
import { useOutbox } from '@/core/data/use-outbox'
import { useVisit } from '@/core/use-visit'
import { PageRow } from '@/ui/offline-notices'
import { unsavedDays } from './unsaved-days'

const MOST_PAGES = 3

/**
 * Pages that were written and never saved, today's too: whoever closed it finds their words again. `only`: of this day
 * alone.
 */
export function UnsavedPages({ uid, only, style }: { uid: string; only?: string; style?: StyleProp<ViewStyle> }) {
  const [days, setDays] = useState<string[]>([])
  useVisit(
    useCallback(() => {
      let over = false
      const look = () => void unsavedDays(uid).then((found) => over || setDays(found))
      const stop = onDraftKept(look)
      look()
      return () => {
        over = true
        stop()
      }
    }, [uid]),
  )
  const { items } = useOutbox(uid)
  // These say by themselves where they are.
  const queued = new Set(items.filter(({ kind }) => kind === 'diary_page').map(({ key }) => key))
  const told = days.filter((day) => !queued.has(day) && (!only || day === only))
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
