import { StyleSheet, View } from 'react-native'
import { dateWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Icon } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { Card, ProgressBar } from '@/ui/notebook-kit'
import { opening } from '@/ui/screen/open-path'
import { Soft } from '@/ui/screen-kit'
import { Tag } from '@/ui/theme-kit'
import { categoryLook } from '../categories'
import { goalPath } from '../joining/goal-path'
import type { GoalLine } from './goal-line'

type Props = { goal: GoalLine /** Among the goals that one could join. */; toJoin: boolean }

export function GoalCard({ goal, toJoin }: Props) {
  const look = useNotebook()
  const { id, title, description, targetDate, completedAt, progress } = goal
  const category = categoryLook(look)[goal.category]
  const open = opening(goalPath(id, title))
  return (
    <PressableScale role={open ? 'link' : 'group'} scaleTo={0.98} disabled={!open} onPress={open}>
      <Card style={styles.card}>
        <View style={styles.head}>
          <View style={[styles.tile, { backgroundColor: category.tile, borderColor: category.line }]}>
            <Icon name={category.icon} size={23} color={category.color} />
          </View>
          <View style={styles.words}>
            <View style={styles.title}>
              <Text numberOfLines={1} style={face(look, 'bold', 16, { ...styles.shrinks, lineHeight: 21 })}>
                {title}
              </Text>
              {completedAt && (
                <View role="img" aria-label="Completed">
                  <Icon name="checkmark-circle" size={17} color={look.green} />
                </View>
              )}
            </View>
            <View style={styles.tags}>
              <Tag icon={category.icon} label={category.label} />
              {!!goal.memberCount && <Tag icon="people-outline" label={String(goal.memberCount)} />}
              {goal.isPublic && <Tag icon="globe-outline" label="Public" />}
              {toJoin && goal.lookingForMembers && <Tag icon="person-add-outline" label="Looking for members" />}
              {!!goal.plans && <Tag icon="calendar-outline" label={goal.plans} />}
            </View>
          </View>
          {open && <Icon name="chevron-forward" size={17} color={look.inkFaint} />}
        </View>
        {!!description && (
          <Text numberOfLines={2} style={face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })}>
            {description}
          </Text>
        )}
        {targetDate && (
          <View style={styles.target}>
            <Icon name="flag-outline" size={14} color={look.inkSoft} />
            <Soft size={13} text={`Target ${dateWords(targetDate, 'dateAndYear')}`} />
          </View>
        )}
        {progress && (
          <View style={styles.progress}>
            <View style={styles.figures}>
              <Soft size={13} text={progress.line} style={styles.shrinks} />
              <Text style={face(look, 'bold', 13.5, { lineHeight: 18 })}>{`${progress.pct}%`}</Text>
            </View>
            <ProgressBar pct={progress.pct} />
          </View>
        )}
      </Card>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  tile: { width: 50, height: 50, borderWidth: 1, borderRadius: 15, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, gap: 6 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  shrinks: { flexShrink: 1 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: 5 },
  target: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  progress: { gap: 6 },
  figures: { flexDirection: 'row', justifyContent: 'space-between', gap: 12 },
})
