import { Suspense, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { isoDay } from '@/core/days'
import { lazy } from '@/core/lazy'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useFontScale } from '@/platform/text-size'
import { Avatar } from '@/ui/avatar'
import { Skeleton } from '@/ui/motion/press'
import { MenuButton } from '@/ui/notebook/header-buttons'
import { Highlighted } from '@/ui/notebook/highlighted'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { Pressable } from '@/ui/pressable'
import { opening } from '@/ui/screen/open-path'
import { firstNameOf, greetingAt } from './greeting-rules'
import { openQuickLog } from './quick-log/quick-log-host'
import type { TodayView } from './use-today-view'

const AddToToday = lazy(() => import('@/features/quick-add/add-to-today').then((add) => ({ default: add.AddToToday })))

/** Greets, and offers to write something down. */
export function TodayHeader({ today }: { today: TodayView }) {
  const look = useNotebook()
  const { data, loading } = today.data.profile
  const name = data || !loading ? firstNameOf(data?.display_name) : null
  const toSettings = opening('/settings')
  const avatar =
    name === null ? (
      <Skeleton width={40} height={40} radius={20} />
    ) : (
      <Avatar url={data?.avatar_url} mark={data?.avatar_mark} name={name} size={40} />
    )
  return (
    <View style={styles.head}>
      <MenuButton />
      <View style={styles.words}>
        <DateLine now={today.now} />
        <Text
          role="heading"
          aria-level={1}
          numberOfLines={1}
          adjustsFontSizeToFit
          style={face(look, 'bold', 27, styles.greeting)}
        >
          {greetingAt(today.now.getHours())},
        </Text>
        {/* The line keeps its room, so that nothing moves when the name arrives. */}
        {name === null ? <Text style={face(look, 'bold', 27)}> </Text> : <Highlighted text={name} size={27} />}
      </View>
      {toSettings ? (
        <Pressable role="button" aria-label="Settings" hitSlop={8} onPress={toSettings} style={styles.round}>
          {avatar}
        </Pressable>
      ) : (
        avatar
      )}
    </View>
  )
}

function DateLine({ now }: { now: Date }) {
  const look = useNotebook()
  const toDay = opening('/day')
  const date = (
    <Text
      numberOfLines={1}
      adjustsFontSizeToFit
      style={face(look, 'medium', 13, { color: look.inkSoft, lineHeight: 18 })}
    >
      {dateWords(isoDay(now), 'longDay')}
    </Text>
  )
  if (!toDay) return date
  return (
    <Pressable role="button" accessibilityHint="Opens today's Day page" hitSlop={10} onPress={toDay}>
      {date}
    </Pressable>
  )
}

/** The two ways to log from here. */
export function TodayActions({ onAdded }: { onAdded: () => void }) {
  const [adding, setAdding] = useState(false)
  const [opened, setOpened] = useState(false)
  const close = () => {
    setAdding(false)
    onAdded()
  }
  // Both as wide as each other, and below each other where a word would break.
  const action = [styles.action, { flexBasis: 145 * useFontScale() }]
  return (
    <View style={styles.actions}>
      <QuietButton label="Log something" icon="add-circle-outline" onPress={openQuickLog} style={action} />
      <QuietButton
        label="Add to today"
        icon="barbell-outline"
        onPress={() => {
          setOpened(true)
          setAdding(true)
        }}
        style={action}
      />
      {opened && (
        <Suspense fallback={null}>
          <AddToToday visible={adding} onClose={close} />
        </Suspense>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 12, marginBottom: 10 },
  words: { flex: 1 },
  greeting: { letterSpacing: -0.6 },
  round: { borderRadius: 20 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 10, marginBottom: 10 },
  action: { flexGrow: 1, paddingHorizontal: 10 },
})
