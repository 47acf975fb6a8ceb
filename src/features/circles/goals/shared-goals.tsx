import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { Icon } from '@/ui/icon'
import { Card, SkeletonCard } from '@/ui/notebook-kit'
import { LinkText, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { GoalCard } from './goal-card'
import { GoalForm, goalKey } from './goal-form'
import { useGoals } from './use-goals'

/** The circle's goals: anyone adds one, and each checks in for themselves once a day. */
export function SharedGoals({ circleId }: { circleId: string }) {
  const look = useNotebook()
  const { goals, failed, reload, check, remove, showNew } = useGoals(circleId)
  const [adding, setAdding] = useState(false)
  const draftKey = goalKey(useUserId(), circleId)
  const form = useAction({ form: draftKey, shown: adding })
  const removeOne = (id: string) => {
    // With one less, a full list has room again.
    form.say(null)
    remove(id)
  }
  const done = goals?.filter(({ iCheckedIn }) => iCheckedIn).length
  return (
    <>
      <View style={styles.head}>
        <Text role="heading" aria-level={2} style={[kicker(look), styles.words]}>
          Shared goals
        </Text>
        {!!goals?.length && (
          <Text aria-label={`${done} of ${goals.length} done today`} style={kicker(look)}>
            {done}/{goals.length}
          </Text>
        )}
        <LinkText
          label={adding ? 'Cancel' : 'New goal'}
          icon={adding ? 'close' : 'add'}
          disabled={adding && form.busy !== null}
          onPress={() => setAdding(!adding)}
        />
      </View>
      <Soft size={13} text="Goals anyone can add; each of you ticks your own" style={styles.line} />
      {adding && (
        <GoalForm
          circleId={circleId}
          draftKey={draftKey}
          action={form}
          onStored={showNew}
          onAdded={() => setAdding(false)}
        />
      )}
      {goals?.map((goal) => (
        <GoalCard
          key={goal.id}
          goal={goal}
          onCheck={() => check(goal.id)}
          onRemove={goal.mayRemove ? () => removeOne(goal.id) : undefined}
        />
      ))}
      {goals?.length === 0 && !adding && (
        <Card style={styles.empty}>
          <Icon name="flag-outline" size={22} color={look.inkFaint} />
          <View style={styles.words}>
            <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>No goals yet</Text>
            <Soft size={13.5} text="Add one you all do daily: walks, no-phone dinners, gym." />
          </View>
        </Card>
      )}
      {!goals &&
        (failed ? (
          <Card>
            <LoadError compact title="Couldn't load this circle" onRetry={reload} />
          </Card>
        ) : (
          [0, 1, 2].map((place) => <SkeletonCard key={place} height={80} />)
        ))}
    </>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 14, marginTop: 8 },
  line: { marginTop: 2, marginBottom: 10 },
  words: { flex: 1 },
  empty: { flexDirection: 'row', alignItems: 'center', gap: 12 },
})
