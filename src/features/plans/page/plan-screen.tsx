import { useState } from 'react'
import { useSteady } from '@/core/look/use-steady'
import { useParams } from '@/core/use-params'
import { planDates, planDayOn } from '@/features/plan-rows/rests-rules'
import { KeptWords } from '@/ui/kept-words'
import { ListPage } from '@/ui/list-page'
import { PageHeader, QuietButton } from '@/ui/notebook-kit'
import { goBack } from '@/ui/screen-kit'
import { AboveDays } from './above-days'
import { DayBlock, type DayRow } from './day-block'
import type { TaskActions } from './day-tasks'
import { finishKey, Reflection } from './finishing'
import { Members } from './members'
import { makeOpenEditors, OpenEditors } from './open-editors'
import { daysOfWeek, tasksByDay } from './page-rules'
import { checkinKey } from './use-plan-checkins'
import { type ShownPage, usePlanPage } from './use-plan-page'

/** One plan: how far it is, what today asks for, and all of its days. */
export default function PlanDetail() {
  const { id = '' } = useParams<{ id: string }>()
  return <PlanById key={id} id={id} />
}

function PlanById({ id }: { id: string }) {
  const state = usePlanPage(id)
  const { load, page, status, today, canEdit, isMember, taskErrorOf } = state
  const [editors] = useState(makeOpenEditors)
  const [opened, setOpened] = useState<Record<number, boolean>>({})
  const [showsAll, setShowsAll] = useState(false)
  const actions = useSteady<TaskActions>({
    tick: (task) => void state.tickTask(task),
    save: state.saveTask,
    remove: (task) => void state.deleteTask(task),
    add: state.addTask,
  })

  const shown = page && status ? ({ ...state, page, status } satisfies ShownPage) : null
  const dates = page ? planDates(page.plan) : []
  const now = page && planDayOn(page.plan, today)
  // Before its start and while it rests, a plan shows the week in which it goes on.
  const next = dates.find((date) => date >= today)
  const week = showsAll || status === 'completed' || !next ? null : daysOfWeek(dates, next)
  const byDay = tasksByDay(page?.tasks ?? [])
  const rows = (week ?? dates.map((_, at) => at + 1)).map(
    (day): DayRow => ({
      id: String(day),
      day,
      date: dates[day - 1] ?? '',
      isCurrent: day === now,
      open: opened[day] ?? day === now,
      tasks: byDay.get(day) ?? [],
    }),
  )
  return (
    <OpenEditors.Provider value={editors}>
      <ListPage
        header={<PageHeader title="Plan" onBack={() => goBack('/plans')} />}
        load={load}
        failed="Couldn't load this plan"
        failedAgain="Couldn't load this"
        above={
          (!load.data || shown) && (
            <AboveDays
              state={state}
              shown={shown}
              day={now}
              tasks={(now !== null && byDay.get(now)) || []}
              dates={dates}
              actions={actions}
            />
          )
        }
        empty={{
          icon: 'alert-circle-outline',
          title: 'Plan not found',
          subtitle: "This plan doesn't exist or you don't have access.",
          action: { label: 'Go back', onPress: () => goBack('/plans') },
        }}
        data={rows}
        extraData={[canEdit, isMember, today, taskErrorOf]}
        renderItem={({ item }) => (
          <DayBlock
            key={item.id}
            planId={id}
            row={item}
            today={today}
            canEdit={canEdit}
            canTick={isMember}
            errorOf={taskErrorOf}
            actions={actions}
            onOpen={(day, open) => setOpened((before) => ({ ...before, [day]: open }))}
          />
        )}
        ListFooterComponent={
          shown ? (
            <>
              {week && (
                <QuietButton label={`Show all ${dates.length} days`} onPress={() => setShowsAll(true)} style={ALL} />
              )}
              <Members members={shown.page.members} uid={state.uid} isShared={shown.page.plan.isShared} />
              <Reflection state={shown} />
            </>
          ) : (
            load.data && (
              <>
                <KeptWords title="Your check in" draft={checkinKey(state.uid, id, today)} field="note" />
                <KeptWords title="Your reflection" draft={finishKey(state)} field="reflection" />
              </>
            )
          )
        }
      />
    </OpenEditors.Provider>
  )
}

const ALL = { alignSelf: 'center', marginTop: 4, marginBottom: 10 } as const
