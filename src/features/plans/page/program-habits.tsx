import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import type { Habit } from '@/features/habit-rows/habits-store'
import { habitEmoji } from '@/features/habits/looks'
import { Card, QuietButton } from '@/ui/notebook-kit'
import { ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import type { DailyItem } from '../create/templates'
import { NOT_SAVED } from './not-saved'
import { takeHabits } from './program-rules'
import type { ShownPage } from './use-plan-page'

const NO_WORDS = {}

type Props = {
  state: ShownPage
  items: DailyItem[]
  habits: Habit[]
  /** The plan has habits by now. */
  isDone: boolean
}

/** What the program asks for each day, for whoever has joined the plan or begun it again: everybody keeps habits of their own. */
export function ProgramHabits({ state, items, habits, isDone }: Props) {
  const look = useNotebook()
  const { uid, planId, plans, today } = state
  const key = `wendlow:program-habits:draft:${uid}:${planId}`
  const action = useAction({ form: key })
  const draft = useDraft(key, NO_WORDS)
  const { drop, ready } = draft
  // Stored habits may be a while in coming: until they are seen, another press must send the same ones.
  useEffect(() => {
    if (isDone && ready) void drop()
  }, [isDone, ready, drop])
  if (isDone) return null

  const take = () => {
    const taking = { uid, planId, items, habits, plans, today, idFor: draft.idFor }
    void action.run('program', () => takeHabits(taking), { failed: NOT_SAVED, after: state.readHabits })
  }
  return (
    <Card style={styles.card}>
      <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>This program's daily habits</Text>
      <View style={styles.items}>
        {items.map(({ text, icon }) => (
          <Soft key={text} text={`${habitEmoji(icon)} ${text}`} />
        ))}
      </View>
      <QuietButton
        icon="add"
        label={action.busy ? 'Adding…' : 'Add them to your habits'}
        disabled={action.busy !== null}
        onPress={take}
        style={styles.add}
      />
      <ErrorLine text={action.error} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 10 }, items: { gap: 4 }, add: { alignSelf: 'flex-start' } })
