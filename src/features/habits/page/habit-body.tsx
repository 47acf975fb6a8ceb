import { statusOn } from '@/features/habit-rows/streak-rules'
import { StatRow, StatTile } from '@/ui/notebook-kit'
import { PlacedCards } from '@/ui/placed-cards'
import { HabitReminderRow } from '../reminder-row'
import { HabitExtrasCard } from './extras-card'
import { HabitHead } from './habit-head'
import { History } from './history'
import { numbersOf } from './history-rules'
import type { HabitHistory, ShownHabit } from './page-store'
import { PlanCard } from './plan-card'
import { HabitRule } from './rule-card'
import { RuleTickLine } from './rule-tick-line'
import type { HabitPage } from './use-habit-page'

type Props = Omit<HabitHistory, 'habit'> & { uid: string; habit: ShownHabit; page: HabitPage }

export function HabitBody({ uid, habit, logs, ruleTick, page }: Props) {
  const { today, growth, extras, rules, written } = page
  const { id, name } = habit
  const numbers = numbersOf(habit, logs, today)
  const { weekly, current, longest, rate, done } = numbers
  const cue = growth.data?.habits.find((one) => one.id === id)?.cue ?? null
  const byRule = ruleTick?.date === today ? ruleTick : null
  return (
    <>
      <HabitHead habit={habit} cue={cue} streak={current} weekly={weekly} />
      {byRule && <RuleTickLine uid={uid} habitId={id} tick={byRule} onUndone={() => written(today, null)} />}
      <StatRow>
        <StatTile label={weekly ? 'Weeks in a row' : 'Current streak'} value={current} mark="🔥" />
        <StatTile label={weekly ? 'Longest, in weeks' : 'Longest streak'} value={longest} />
        {rate === null ? <StatTile label="Total done" value={done} /> : <StatTile label="Kept" value={rate} unit="%" />}
      </StatRow>
      <PlanCard habitId={id} weekly={weekly} growth={growth} today={today} />
      {/* What would act on a day to come does nothing for a habit that was put away. */}
      {!habit.archived_at && (
        <>
          <HabitRule habitId={id} load={rules} />
          <HabitExtrasCard
            uid={uid}
            habitId={id}
            today={today}
            status={statusOn(logs, today)}
            load={extras}
            onKept={() => written(today, 'done')}
          />
          <HabitReminderRow uid={uid} habitId={id} />
          <PlacedCards place="habit" facts={{ uid, habitId: id, name }} order={[]} />
        </>
      )}
      <History uid={uid} habit={habit} logs={logs} numbers={numbers} today={today} onWritten={written} />
    </>
  )
}
