import { type ComponentRef, type ReactNode, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { capitals, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useT } from '@/core/look/texts'
import { habitEmoji, habitHex } from '@/features/habits/looks'
import { PlanTag } from '@/features/habits/plan-tag'
import type { DayStatus } from '@/features/habits/ticks-store'
import { EmojiTile } from '@/ui/emoji/emoji-tile'
import { Icon } from '@/ui/icon'
import { Card } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { LinkText, RowError } from '@/ui/screen-kit'
import { IconButton } from './icon-button'
import type { HabitLine } from './list-rules'
import { Ring } from './ring'

export type HabitActions = {
  press: (line: HabitLine) => unknown
  skip: (line: HabitLine) => void
  /** Without it a habit has no page of its own. */
  open?: (line: HabitLine) => void
  openPlan?: (planId: string) => void
  move: (habitId: string, step: -1 | 1) => void
  edit: (habitId: string) => void
  archive: (habitId: string) => void
  /** Its button in the row: whoever listens goes on from the next one's once a habit has gone. */
  archiveStands: (habitId: string, button: ComponentRef<typeof View> | null) => void
}

const DISC = 48

type Props = {
  line: HabitLine
  actions: HabitActions
  /** Why its last tick wasn't saved: said here, where the finger is. */
  refused: string | null
}

export function HabitRow({ line, actions, refused }: Props) {
  const height = useRef(0)
  // A tick takes some words away. Their room stays, or the next habit's ring would slide from under the finger.
  const [room, setRoom] = useState({ id: line.id, height: 0 })
  const press = () => {
    setRoom({ id: line.id, height: height.current })
    return actions.press(line)
  }
  return (
    <Card style={styles.card}>
      <View style={styles.main}>
        <Opens onPress={actions.open && (() => actions.open?.(line))}>
          <Disc line={line} />
          <View
            onLayout={({ nativeEvent }) => {
              height.current = nativeEvent.layout.height
            }}
            style={[
              styles.words,
              room.id === line.id && room.height > DISC && { ...styles.high, minHeight: room.height },
            ]}
          >
            <Name line={line} />
            <Week line={line} />
            <Notes line={line} onUndo={press} />
            {line.plan && <Plan plan={line.plan} onOpen={actions.openPlan} />}
          </View>
        </Opens>
        <Ring line={line} onPress={press} onLongPress={() => actions.skip(line)} />
      </View>
      <View style={styles.refused}>
        {/* A row of the list is used again for another habit. */}
        <RowError key={line.id} text={refused} />
      </View>
      <Tools id={line.id} name={line.habit.name} first={line.first} last={line.last} actions={actions} />
    </Card>
  )
}

type ToolsProps = { id: string; name: string; first: boolean; last: boolean; actions: HabitActions }

/** It knows nothing of the day: a tick draws none of its buttons anew. */
function Tools({ id, name, first, last, actions }: ToolsProps) {
  const t = useT()
  const look = useNotebook()
  return (
    <View style={[styles.bar, { borderTopColor: look.line }]}>
      <IconButton
        icon="chevron-up"
        a11y={t('habits.a11y.up', { name })}
        disabled={first}
        onPress={() => actions.move(id, -1)}
      />
      <IconButton
        icon="chevron-down"
        a11y={t('habits.a11y.down', { name })}
        disabled={last}
        onPress={() => actions.move(id, 1)}
      />
      <View style={styles.gap} />
      <IconButton
        icon="pencil"
        label={t('habits.edit')}
        a11y={t('habits.a11y.edit', { name })}
        onPress={() => actions.edit(id)}
      />
      <IconButton
        once
        ref={(button) => actions.archiveStands(id, button)}
        icon="archive-outline"
        a11y={t('habits.a11y.archive', { name })}
        onPress={() => actions.archive(id)}
      />
    </View>
  )
}

/** The area that leads to the habit's own page, where there is one. */
function Opens({ onPress, children }: { onPress?: () => void; children: ReactNode }) {
  if (!onPress) return <View style={styles.habit}>{children}</View>
  return (
    <Pressable role="link" onPress={onPress} style={({ pressed }) => [styles.habit, pressed && styles.pressed]}>
      {children}
    </Pressable>
  )
}

function Disc({ line: { habit } }: { line: HabitLine }) {
  const look = useNotebook()
  const color = habitHex(look, habit.color)
  const disc = look.isNight
    ? { backgroundColor: 'transparent', borderWidth: 1.5, borderColor: `${color}66` }
    : { backgroundColor: `${color}22` }
  return <EmojiTile emoji={habitEmoji(habit.icon)} size={DISC} style={[styles.disc, disc]} />
}

function Name({ line: { habit } }: { line: HabitLine }) {
  const t = useT()
  const look = useNotebook()
  return (
    <View style={styles.nameRow}>
      <Text numberOfLines={2} style={[styles.name, { color: look.ink }]}>
        {habit.name}
      </Text>
      {habit.isPublic && (
        <View style={[styles.pill, { borderColor: look.lineStrong }]}>
          <Icon name="earth" size={10} color={look.inkFaint} />
          <Text style={[styles.pillText, { color: look.inkFaint }]}>{t('habits.public')}</Text>
        </View>
      )}
    </View>
  )
}

function Week({ line: { habit, week, current, weekly } }: { line: HabitLine }) {
  const t = useT()
  const look = useNotebook()
  const color = habitHex(look, habit.color)
  const lookOf = (status: DayStatus) => {
    if (status === 'done') return { backgroundColor: color, borderColor: color }
    if (status === 'skipped')
      return { borderColor: `${color}66`, backgroundColor: look.isNight ? undefined : `${color}40` }
    return { borderColor: look.lineStrong }
  }
  return (
    <View style={styles.week}>
      {week.map((status, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: always seven days, each in its place
        <View key={place} aria-hidden style={[styles.dot, lookOf(status)]} />
      ))}
      {current > 0 && (
        <Text numberOfLines={1} style={[styles.streak, { color: look.inkSoft }]}>
          🔥 {weekly ? t('habits.streakWeeks', { n: current }) : current}
        </Text>
      )}
    </View>
  )
}

/** What there is to say of a habit today; most have a line or two. */
function Notes({ line, onUndo }: { line: HabitLine; onUndo: () => void }) {
  const t = useT()
  const look = useNotebook()
  const { habit, status, kind, count, target, ruleTick, rate } = line
  const done = status === 'done'
  const said = [
    kind === 'count' &&
      (done ? t('habits.count.kept', { n: target }) : t('habits.count.progress', { n: count, target })),
    kind === 'avoid' && t(done ? 'habits.avoid.done' : 'habits.avoid.hint'),
    line.pause || (line.welcomeBack && t('habits.welcomeBack')) || (line.slipped && t('habits.slipped')),
    [
      rate && t('habits.rate', { rate: rate.percent, label: rate.label }),
      // A narrow phone breaks the line before it, never within it.
      line.best > line.current && t('habits.best', { n: line.best }).replace(' ', '\u00A0'),
    ]
      .filter(Boolean)
      .join('   '),
  ]
  const ink = { color: look.inkSoft }
  return (
    <>
      {!!habit.cue && (
        <Text numberOfLines={2} style={[styles.note, styles.cue, { color: look.inkSoft }]}>
          {habit.cue}
        </Text>
      )}
      {ruleTick && (
        <View style={styles.rule}>
          <Text style={[styles.note, styles.shrinks, ink]}>
            {t(ruleTick.ruleId ? 'habits.rule.yours' : 'habits.rule.removed')}
          </Text>
          {ruleTick.ruleId && <LinkText label={t('habits.undo')} onPress={onUndo} style={styles.undo} />}
        </View>
      )}
      {said.map(
        (text) =>
          !!text && (
            <Text key={text} style={[styles.note, ink]}>
              {text}
            </Text>
          ),
      )}
      {/* The first tick says how often it is done. Its line has its room before: quick taps go down the list. */}
      {!said.at(-1) && (
        <Text aria-hidden style={styles.note}>
          {' '}
        </Text>
      )}
    </>
  )
}

type PlanProps = { plan: NonNullable<HabitLine['plan']>; onOpen?: (planId: string) => void }

const Plan = ({ plan: { id, title, pct }, onOpen }: PlanProps) => (
  <View style={styles.plan}>
    <PlanTag title={title} pct={pct} onPress={onOpen && (() => onOpen(id))} />
  </View>
)

const styles = StyleSheet.create({
  card: { padding: 0 },
  main: { flexDirection: 'row', alignItems: 'flex-start', gap: 12, padding: 14 },
  habit: { flex: 1, flexDirection: 'row', alignItems: 'flex-start', gap: 12, borderRadius: 12 },
  pressed: { opacity: 0.6 },
  disc: { borderRadius: 24 },
  words: { flex: 1, minHeight: DISC, justifyContent: 'center' },
  high: { justifyContent: 'flex-start' },
  shrinks: { flexShrink: 1 },
  nameRow: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 7, rowGap: 3 },
  name: { flexShrink: 1, fontSize: 16, lineHeight: 21, fontWeight: '600' },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 3,
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderWidth: 1,
    borderRadius: 999,
  },
  pillText: { fontSize: 9.5, lineHeight: 13, fontWeight: '600', letterSpacing: 0.6, textTransform: capitals },
  week: {
    minHeight: 17,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    gap: 5,
    marginTop: 5,
  },
  dot: { width: 9, height: 9, borderWidth: 1.5, borderRadius: 5 },
  streak: { marginLeft: 4, fontSize: 12.5, lineHeight: 17, fontWeight: '600' },
  note: { marginTop: 4, fontSize: 13, lineHeight: 18 },
  cue: { fontStyle: 'italic' },
  rule: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  undo: { marginTop: 4 },
  plan: { marginTop: 7 },
  refused: { paddingHorizontal: 14 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    paddingVertical: 9,
    borderTopWidth: 1,
  },
  gap: { flex: 1 },
})
