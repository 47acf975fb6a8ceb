import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useKeptText } from '@/core/data/use-kept-text'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { CIRCLE_KIND_META } from '@/features/circles/circle-kinds'
import { circlePath } from '@/features/circles/circle-link'
import { questionFor } from '@/features/circles/questions'
import { useCircleDay } from '@/features/circles/use-circle-day'
import { select, tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { DidIt } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ErrorLine, go, Soft } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { countWords, doneAmong, foldedLine } from './day-words'

type Props = {
  uid: string
  circleId: string
  title: string
  /** None while nobody knows. */
  members: readonly { id: string }[]
}

/** Above a circle's messages: its habit and question of today. It can be folded away until tomorrow. */
export function CommitmentBar({ uid, circleId, title, members }: Props) {
  const look = useNotebook()
  const { day, date, isDone, tick, error, failed, reload } = useCircleDay(uid, circleId)
  const [foldedOn, keepFolded] = useKeptText(`wendlow:circle:todaybar:${circleId}:${uid}`)
  const bar = [styles.bar, { backgroundColor: look.sheet, borderColor: look.line }]
  if (failed) {
    return (
      <View style={bar}>
        <LoadError compact title="Couldn't load today" onRetry={reload} />
      </View>
    )
  }
  // It would open and fold again before one's eyes.
  if (!day || foldedOn === undefined) return null

  const { habit, kind, answered } = day
  const done = doneAmong(members, day).length
  const { promptLabel } = CIRCLE_KIND_META[kind]
  const isFolded = foldedOn === date
  const fold = () => {
    select()
    keepFolded(isFolded ? '' : date)
  }
  if (isFolded) {
    const line = foldedLine(day, members, promptLabel)
    return (
      <Pressable role="button" aria-label={line} aria-expanded={false} onPress={fold} style={[...bar, styles.folded]}>
        <Icon name={habit ? 'repeat-outline' : 'sparkles-outline'} size={15} color={look.inkSoft} />
        <Text numberOfLines={1} style={face(look, 'medium', 13.5, { ...styles.fill, color: look.inkSoft })}>
          {line}
        </Text>
        <Icon name="chevron-down" size={16} color={look.inkFaint} />
      </Pressable>
    )
  }

  const chevron = (
    <Pressable role="button" aria-label="Fold until tomorrow" aria-expanded hitSlop={12} onPress={fold}>
      <Icon name="chevron-up" size={16} color={look.inkFaint} />
    </Pressable>
  )
  const open = () => {
    tap()
    go(circlePath(circleId, { name: title, ...(!answered && { answer: '1' }) }))
  }
  return (
    <View style={bar}>
      {habit && (
        <View style={styles.row}>
          <Disc icon="repeat-outline" />
          <View style={styles.fill}>
            <Text numberOfLines={1} style={face(look, 'bold', 15, { lineHeight: 20 })}>
              {habit.name}
            </Text>
            <Soft
              size={13}
              text={
                members.length > 0 && done === members.length
                  ? 'Everyone has done it today'
                  : countWords(done, members.length)
              }
            />
          </View>
          <DidIt
            main
            state={isDone ? 'done' : 'todo'}
            words={isDone ? 'Done' : 'I did it'}
            label={`${isDone ? 'Done' : 'I did it'}: ${habit.name}`}
            onPress={tick}
          />
          {chevron}
        </View>
      )}
      <ErrorLine text={error} />
      <View style={styles.row}>
        <Pressable
          role="link"
          onPress={open}
          style={({ pressed }) => [styles.row, styles.fill, pressed && styles.pressed]}
        >
          <Disc icon="sparkles-outline" />
          <View style={styles.fill}>
            <Text style={kicker(look)}>{promptLabel}</Text>
            <Text numberOfLines={1} style={face(look, 'medium', 14, { lineHeight: 19 })}>
              {questionFor(circleId, date, kind)}
            </Text>
          </View>
          <Text style={face(look, 'semibold', 13.5, { color: answered ? look.inkFaint : look.amberText })}>
            {answered ? 'Answered' : 'Answer'}
          </Text>
        </Pressable>
        {!habit && chevron}
      </View>
    </View>
  )
}

function Disc({ icon }: { icon: IconName }): ReactNode {
  const look = useNotebook()
  return (
    <View style={[styles.disc, { backgroundColor: look.raised }]}>
      <Icon name={icon} size={15} color={look.amberText} />
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { paddingHorizontal: 14, paddingVertical: 8, gap: 8, borderBottomWidth: 1 },
  folded: { minHeight: 36, flexDirection: 'row', alignItems: 'center' },
  row: { minHeight: 40, flexDirection: 'row', alignItems: 'center', gap: 10 },
  fill: { flex: 1 },
  pressed: { opacity: 0.7 },
  disc: { width: 28, height: 28, alignItems: 'center', justifyContent: 'center', borderRadius: 14 },
})
