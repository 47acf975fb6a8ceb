import { useCallback, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { useVisit } from '@/core/use-visit'
import { PageRow } from '@/ui/offline-notices'
import { unsavedDays } from './kept-draft'

const MOST_PAGES = 3

/**
 * Pages of earlier days that were written and never saved: nothing else would lead back to them. `only`: of this day
 * alone.
 */
export function UnsavedPages({ uid, only, style }: { uid: string; only?: string; style?: StyleProp<ViewStyle> }) {
  const today = useToday()
  const [days, setDays] = useState<string[]>([])
  useVisit(
    useCallback(() => {
      let over = false
      void unsavedDays(uid).then((found) => over || setDays(found))
      return () => {
        over = true
      }
    }, [uid]),
  )
  const told = days.filter((day) => day !== today && (!only || day === only))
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
