import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { addOnce } from '@/core/data/writes'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { type Habit, linkHabitToPlan } from '@/features/habit-rows/habits-store'
import { habitEmoji } from '@/features/habits/looks'
import { select } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { Card, Chip, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, ErrorLine, LinkText, Soft, TextBox, useAction, useLastPress } from '@/ui/screen-kit'
import { useOnceStill } from '@/ui/use-once-still'
import { NOT_SAVED } from './not-saved'
import { PlanHabitRow } from './plan-habit-row'
import { ProgramHabits } from './program-habits'
import { programHabits } from './program-rules'
import type { ShownPage } from './use-plan-page'

const MAX_NAME = 60
const ICONS: Record<string, string> = {
  fitness: 'Dumbbell',
  wellness: 'Leaf',
  journaling: 'Pencil',
  learning: 'BookOpen',
}

/** The person's own habits in the plan: each tick of theirs moves its bar. */
export function PlanHabits({ state }: { state: ShownPage }) {
  const look = useNotebook()
  const [open, setOpen] = useState(false)
  const { habits, today, progress } = state
  const { plan } = state.page
  const links = useLastPress<string | null>('plan habits', { shown: false })
  const inPlan = habits?.filter(({ id, planId }) => links.shown(id, planId) === plan.id).map(({ id }) => id)
  // What is tapped below them would move away from the next tap.
  const shownInPlan = useOnceStill(inPlan)
  if (!habits) return null
  const own = habits.filter(({ id }) => (open ? shownInPlan : inPlan)?.includes(id))
  // The bar of a finished plan no longer moves.
  const moves = state.status !== 'completed'
  const ofProgram = moves ? programHabits(plan.templateId, state.page.tasks) : []
  const toggle = () => setOpen(!open)
  if (!moves && own.length === 0) return null
  return (
    <>
      <View style={styles.head}>
        <Text role="heading" aria-level={2} style={kicker(look)}>
          Habits
        </Text>
        {own.length > 0 && <Text style={kicker(look)}>{own.length}</Text>}
        <View style={styles.end}>
          {moves && (
            <LinkText
              icon={open ? 'close' : 'add'}
              label={open ? 'Done' : 'Add'}
              spoken={open ? 'Done with the habits' : 'Add a habit'}
              onPress={toggle}
              style={styles.link}
            />
          )}
        </View>
      </View>
      {own.length > 0 && (
        <Card style={styles.card}>
          {own.map((habit, at) => (
            <PlanHabitRow
              key={habit.id}
              habit={habit}
              today={today}
              first={at === 0}
              error={state.habitErrorOf(habit.id, today)}
              onTick={() => state.tickHabit(habit)}
            />
          ))}
          {progress && progress.weekOwed > 0 && (
            <Soft
              size={13}
              text={`${progress.weekDone} of ${progress.weekOwed} kept this week`}
              style={[styles.foot, { borderTopColor: look.line }]}
            />
          )}
        </Card>
      )}
      {ofProgram.length > 0 && !open && (
        <ProgramHabits state={state} items={ofProgram} habits={habits} isDone={own.length > 0} />
      )}
      {own.length === 0 && ofProgram.length === 0 && !open && (
        <Pressable role="button" onPress={toggle} style={({ pressed }) => pressed && styles.pressed}>
          <Card style={styles.offer}>
            <Icon name="add" size={20} color={look.amberText} />
            <View style={styles.words}>
              <Text style={face(look, 'semibold', 15, { lineHeight: 20 })}>Add a daily habit to this plan</Text>
              {/* Days after the plan's last one don't count for it. */}
              {state.status !== 'overdue' && <Soft size={13.5} text="Every tick fills the bar at the top." />}
            </View>
          </Card>
        </Pressable>
      )}
      {open && <Panel state={state} habits={habits} />}
      {plan.isShared && own.length > 0 && (
        <Soft size={13} text="Your habits stay private. Other members see only their own." style={styles.private} />
      )}
    </>
  )
}

/** A new habit for the plan, or one that is there already. */
function Panel({ state, habits }: { state: ShownPage; habits: Habit[] }) {
  const look = useNotebook()
  const { plan } = state.page
  const key = `wendlow:plan-habit:draft:${state.uid}:${plan.id}`
  const action = useAction({ form: key })
  const links = useLastPress<string | null>('plan habits', { failed: NOT_SAVED })
  const draft = useDraft(key, { name: '' }, 'habits', () => action.say(null))
  const { name } = draft.value
  const creating = action.busy !== null

  const create = () => {
    if (!name.trim() || draft.press()) return
    let sortOrder = habits.reduce((place, habit) => Math.max(place, habit.sortOrder + 1), habits.length)
    const kind = { icon: ICONS[plan.type] ?? 'Target', color: 'amber', frequency: 'daily' }
    const add = async (words: typeof draft.value, newId: string) => {
      const name = words.name.trim().slice(0, MAX_NAME)
      const row = { user_id: state.uid, name, ...kind, custom_days: [], sort_order: sortOrder, plan_id: plan.id }
      const added = await addOnce('habits', { ...row, id: newId }, { tells: ['name'], back: ['id'] })
      if (added.state !== 'ready') return added
      const { id } = added.value
      const habit: Habit = {
        id,
        name,
        ...kind,
        customDays: [],
        isPublic: false,
        sortOrder,
        createdAt: new Date().toISOString(),
        planId: plan.id,
        cue: null,
        logs: [],
      }
      sortOrder += 1
      state.showHabits((now) => [...now.filter((one) => one.id !== id), habit])
      return added
    }
    void action.run('create', () => draft.save(add), { failed: NOT_SAVED })
  }

  const isIn = ({ id, planId }: Habit) => links.shown(id, planId) === plan.id
  // A check mark makes its chip wider, and moves the others.
  const checked = useOnceStill(habits.filter(isIn).map(({ id }) => id))
  const link = async (habit: Habit) => {
    select()
    const put = (planId: string | null) =>
      state.showHabits((now) => now.map((one) => (one.id === habit.id ? { ...one, planId } : one)))
    const next = isIn(habit) ? null : plan.id
    put(next)
    const stored = await links.press(habit.id, habit.planId, next, (planId) => linkHabitToPlan(habit.id, planId))
    if (stored !== undefined) put(stored)
  }

  return (
    <Card style={styles.panel}>
      <Text style={kicker(look)}>New habit for this plan</Text>
      <View style={styles.new}>
        <TextBox
          placeholder="e.g. Walk 20 minutes"
          value={name}
          maxLength={MAX_NAME}
          onChangeText={(text) => {
            action.say(null)
            draft.change({ name: text })
          }}
          submitBehavior="submit"
          returnKeyType="done"
          onSubmitEditing={create}
          style={styles.input}
        />
        <QuietButton label={creating ? 'Adding…' : 'Add'} disabled={creating || !name.trim()} onPress={create} />
      </View>
      <ErrorLine text={action.error} />
      {habits.length > 0 && (
        <>
          <Text style={[kicker(look), styles.bring]}>Or bring one you have</Text>
          <ChipRow>
            {habits.map((habit) => {
              const linked = isIn(habit)
              return (
                <Chip
                  key={habit.id}
                  oneLine
                  label={`${habitEmoji(habit.icon)} ${habit.name}`}
                  icon={checked.includes(habit.id) ? 'checkmark' : undefined}
                  selected={linked}
                  onPress={() => void link(habit)}
                />
              )
            })}
          </ChipRow>
          <ErrorLine text={habits.map(({ id }) => links.errorOf(id)).find(Boolean)} />
          <Soft size={13} text="A habit belongs to one plan at a time. Tap again to take it out." />
        </>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    marginTop: 8,
    marginBottom: 10,
  },
  end: { flex: 1 },
  link: { alignSelf: 'flex-end' },
  private: { marginBottom: 14 },
  card: { paddingVertical: 4 },
  foot: { borderTopWidth: 1, paddingVertical: 10 },
  offer: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  words: { flex: 1, gap: 2 },
  pressed: { opacity: 0.7 },
  panel: { gap: 10 },
  new: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  input: { flex: 1, minWidth: 0 },
  bring: { marginTop: 8 },
})
