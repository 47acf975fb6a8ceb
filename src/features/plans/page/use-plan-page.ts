import { excerpt } from '@/core/cut-text'
import { changed } from '@/core/data/changed'
import { useFirstWait } from '@/core/data/use-first-wait'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { useUserId } from '@/core/session/session'
import type { Habit } from '@/features/habit-rows/habits-store'
import { statusOn, withStatus } from '@/features/habit-rows/streak-rules'
import { useTicks } from '@/features/habits/use-ticks'
import { tickPlanTask } from '@/features/plan-rows/plan-writes'
import { planStatus } from '@/features/plan-rows/status-rules'
import { useGrowth } from '@/features/plan-rows/use-growth'
import { success, tap } from '@/ui/haptics'
import { planMilestone, planMilestoneWords, sealMoment, toast } from '@/ui/motion-kit'
import { useLastPress } from '@/ui/screen-kit'
import type { TaskForm } from './day-tasks'
import { NOT_SAVED } from './not-saved'
import { progressOf } from './page-rules'
import {
  addTask,
  deleteTask,
  inOrder,
  loadPlanPage,
  type PlanPage,
  type PlanTask,
  type ShownPlan,
  saveTaskText,
} from './page-store'

/** A plan's page, and what can be done on it. What is written shows at once, and is taken back when that fails. */
export function usePlanPage(planId: string) {
  const uid = useUserId()
  const today = useToday()
  const load = useLoad(
    uid && planId ? `plan:${uid}:${planId}` : null,
    () => loadPlanPage(planId),
    ['plans', 'plan_members', 'plan_tasks'],
    { name: `plan:${planId}`, keeps: ({ page: found }) => found !== null },
  )
  const growth = useGrowth(uid)
  const waiting = useFirstWait(load.loading || growth.loading)
  const data = waiting ? null : load.data

  const show = (update: (page: PlanPage) => Partial<PlanPage>) =>
    load.change((now) => (now.page ? { page: { ...now.page, ...update(now.page) } } : now))
  const showTasks = (update: (tasks: PlanTask[]) => PlanTask[]) => show(({ tasks }) => ({ tasks: update(tasks) }))
  const showHabits = (update: (habits: Habit[]) => Habit[]) =>
    growth.change((now) => ({ ...now, habits: update(now.habits) }))

  const ticks = useTicks(uid, {
    failed: NOT_SAVED,
    written: (habitId, day, status) => showHabits((habits) => withDay(habits, habitId, day, status)),
  })
  const writes = useTaskWrites(uid, planId, showTasks, load.readBefore)
  const page = data?.page ? { ...data.page, tasks: writes.shown(data.page.tasks) } : null
  /** All of the person's habits; none where they can't belong to a plan. */
  const habits = growth.data?.planLinkReady
    ? ticks
        .pressed(growth.data.habits, today, growth.readBefore)
        .reduce((all, { habitId, day, status }) => withDay(all, habitId, day, status), growth.data.habits)
    : null

  /** Congratulates once on each quarter that a tick has passed. */
  async function congratulate(before: number | null, after: number | null) {
    const quarter = page && before !== null && after !== null && planMilestone(before, after)
    if (!quarter) return
    const { id, title } = page.plan
    await sealMoment.show({
      id: `plan:${id}:${quarter}`,
      value: quarter,
      unit: '%',
      ...planMilestoneWords(quarter, title),
    })
  }
  const pctOf = (tasks: PlanTask[], with_: Habit[]) => (page ? progressOf(page.plan, tasks, with_, today).pct : null)

  async function tickTask(task: PlanTask) {
    const all = page?.tasks ?? []
    const before = pctOf(all, habits ?? [])
    const after = pctOf(withPart(all, task.id, { done: !task.done }), habits ?? [])
    if (await writes.tick(task)) await congratulate(before, after)
  }

  /** A skipped day becomes a done one, and a done one is open again. */
  async function tickHabit(habit: Habit) {
    const stands = statusOn(habit.logs, today)
    const status = stands === 'done' ? null : 'done'
    const all = habits ?? []
    const [before, after] = [all, withDay(all, habit.id, today, status)].map((some) => pctOf(page?.tasks ?? [], some))
    const saved = await (status ? ticks.tick(habit.id, today, stands === 'skipped') : ticks.set(habit.id, today, null))
    if (saved && status) void congratulate(before ?? null, after ?? null)
    return saved
  }

  const role = page?.members.find(({ id }) => id === uid)?.role ?? null
  return {
    uid,
    planId,
    today,
    load: {
      ...load,
      data,
      /** Whoever pulls the page down also wants what others have said, and their own habits anew. */
      refresh: () => {
        changed('plan_checkins', 'habits')
        return load.refresh()
      },
    },
    page,
    status: page && planStatus(page.plan, today),
    role,
    isOwner: role === 'owner',
    canEdit: role === 'owner' || role === 'co_lead',
    isMember: role !== null,
    habits,
    plans: growth.data?.plans ?? [],
    habitErrorOf: ticks.errorOf,
    progress: page && progressOf(page.plan, page.tasks, habits ?? [], today),
    show,
    showPlan: (parts: Partial<ShownPlan>) => show(({ plan }) => ({ plan: { ...plan, ...parts } })),
    showHabits,
    readHabits: growth.reload,
    tickHabit,
    tickTask,
    taskErrorOf: writes.errorOf,
    saveTask: writes.save,
    // Of several people the phone doesn't know who had done it.
    deleteTask: (task: PlanTask) => writes.remove(task, !task.done || page?.members.length === 1),
    addTask: (day: number, text: string, id: string) => writes.add(page?.tasks ?? [], day, text, id),
  }
}

export type PlanPageState = ReturnType<typeof usePlanPage>

/** With the plan there. */
export type ShownPage = PlanPageState & { page: PlanPage; status: NonNullable<PlanPageState['status']> }

const withDay = (habits: Habit[], habitId: string, day: string, status: string | null): Habit[] =>
  habits.map((habit) => (habit.id === habitId ? { ...habit, logs: withStatus(habit.logs, day, status) } : habit))

const withPart = (tasks: PlanTask[], id: string, part: Partial<PlanTask>): PlanTask[] =>
  tasks.map((task) => (task.id === id ? { ...task, ...part } : task))

const asDone = (task: PlanTask, done: boolean): PlanTask =>
  task.done === done ? task : { ...task, done, doneAt: null }

/** What is pressed lies over what was loaded until it is written, also for who has left the page and comes back. */
function useTaskWrites(
  uid: string,
  planId: string,
  showTasks: (update: (tasks: PlanTask[]) => PlanTask[]) => void,
  readBefore: string | null,
) {
  const without = (id: string) => (tasks: PlanTask[]) => tasks.filter((task) => task.id !== id)
  const ticks = useLastPress<boolean>('plan tasks', {
    failed: NOT_SAVED,
    stored: (id, done) => showTasks((tasks) => tasks.map((task) => (task.id === id ? asDone(task, done) : task))),
  })
  const deleted = useLastPress<boolean>('deleted plan tasks', {
    failed: NOT_SAVED,
    stored: (id, isGone) => isGone && showTasks(without(id)),
  })

  const shown = (tasks: PlanTask[]) =>
    tasks
      .filter(({ id }) => !deleted.shown(id, false))
      .map((task) => asDone(task, ticks.shown(task.id, task.done, readBefore)))

  /** Answers whether it has been done by this. What is pressed while a tick is on its way follows it. */
  async function tick({ id, done }: PlanTask): Promise<boolean> {
    tap()
    deleted.say(id, null)
    const stored = await ticks.press(id, done, !done, (next) => tickPlanTask(id, next, uid))
    if (!stored || done) return false
    success()
    return true
  }

  async function save(task: PlanTask, form: TaskForm) {
    const text = form.value.text.trim()
    const saved = await form.save((_changes, seen) => saveTaskText(task.id, text, seen))
    if (saved.state === 'ready') showTasks((tasks) => withPart(tasks, task.id, { text }))
    return saved
  }

  async function remove(task: PlanTask, canUndo: boolean) {
    tap()
    ticks.say(task.id, null)
    if (!(await deleted.press(task.id, false, true, () => deleteTask(task.id)))) return
    const undo = async () => {
      const back = await addTask({ ...task, planId })
      if (back.state !== 'ready') return back
      // One whose words were changed since it was added comes back under another id.
      const { id } = back.value
      const whole = task.done ? await tickPlanTask(id, true, uid, task.doneAt) : back
      if (whole.state === 'ready') showTasks((tasks) => inOrder([...without(id)(tasks), { ...task, id }]))
      return whole
    }
    toast.show({ text: `Deleted: ${excerpt(task.text, 40)}`, undo: canUndo ? undo : undefined })
  }

  async function add(tasks: PlanTask[], day: number, typed: string, id: string) {
    const text = typed.trim()
    const ofDay = tasks.filter((task) => task.day === day && task.id !== id)
    const order = Math.max(ofDay.length, 1 + (ofDay.at(-1)?.order ?? -1))
    const added = await addTask({ id, planId, day, text, order })
    if (added.state !== 'ready') return added
    const task = added.value
    showTasks((now) => inOrder([...without(task.id)(now), task]))
    return added
  }

  const errorOf = (id: string) => ticks.errorOf(id) ?? deleted.errorOf(id)
  return { shown, errorOf, tick, save, remove, add }
}
