import { type ComponentRef, useRef, useState } from 'react'
import type { View } from 'react-native'
import Animated from 'react-native-reanimated'
import { useT } from '@/core/look/texts'
import { useSteady } from '@/core/look/use-steady'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import type { Habit } from '@/features/habit-rows/habits-store'
import { hearNext } from '@/platform/ear'
import { tap } from '@/ui/haptics'
import { ListPage } from '@/ui/list-page'
import { SkeletonFeed } from '@/ui/motion/press'
import { rise } from '@/ui/motion-kit'
import { HeaderAction, PageHeader } from '@/ui/notebook-kit'
import type { RecyclingListRef } from '@/ui/recycling-list'
import { go } from '@/ui/screen/navigation'
import { useAction } from '@/ui/screen/use-action'
import { HabitChangesForm, NewHabitForm } from './form/habit-form'
import { dropChanges, habitFormKey, type SavedHabit } from './form/use-habit-form'
import { type HabitActions, HabitRow } from './list/habit-row'
import { type HabitLine, linesOf, summaryOf, withHabit } from './list/list-rules'
import { SkipSheet } from './list/skip-sheet'
import { SummaryCard } from './list/summary-card'
import { useHabitsPage } from './list/use-habits-page'
import { RemindDailyOffer } from './reminder-offer'

/** Rows that are there from the start rise one after another; those scrolled to are simply there. */
const RISING = 6

/** All habits with today's rings, and the form that makes and changes them. */
export default function HabitsScreen() {
  const opensForm = useParams<{ new?: string }>().new === '1'
  const t = useT()
  const uid = useUserId()
  const { page, today, errorOf, load, change, ...day } = useHabitsPage(uid)
  const [form, setForm] = useState<{ habit: Habit | null } | null>(opensForm ? { habit: null } : null)
  const [skipping, setSkipping] = useState<{ line: HabitLine; visible: boolean; opening: number } | null>(null)
  const [offer, setOffer] = useState<{ id: string; name: string; visible: boolean } | null>(null)
  const action = useAction({
    form: habitFormKey(uid, form?.habit?.id),
    shown: form !== null,
    close: () => setForm(null),
  })
  const list = useRef<RecyclingListRef<HabitLine>>(null)
  const archives = useRef(new Map<string, ComponentRef<typeof View>>())

  const lines = page ? linesOf(page, today) : []
  const none = lines.length === 0
  // As it is by now: another phone may have changed it since its form was opened.
  const changing = page?.habits.find(({ id }) => id === form?.habit?.id) ?? form?.habit
  const toggleForm = () => {
    setForm(form ? null : { habit: null })
    if (!form?.habit) return
    dropChanges(uid, form.habit.id)
    backTo(form.habit.id)
  }
  /** From the form at the top to the row that it was about, once the form has gone. */
  const backTo = (habitId: string) =>
    requestAnimationFrame(() => {
      const index = lines.findIndex(({ id }) => id === habitId)
      if (index >= 0) void list.current?.scrollToIndex({ index, viewPosition: 0.3, animated: true })
    })

  const actions = useSteady<HabitActions>({
    press: ({ id }) => day.press(id),
    skip: (line) => {
      tap()
      setSkipping({ line, visible: true, opening: (skipping?.opening ?? 0) + 1 })
    },
    open: hasPath('/habit/id') ? ({ id }) => go(`/habit/${id}`) : undefined,
    openPlan: hasPath('/plan/id') ? (id) => go(`/plan/${id}`) : undefined,
    move: day.move,
    edit: (habitId) => {
      tap()
      setForm({ habit: page?.habits.find(({ id }) => id === habitId) ?? null })
      list.current?.scrollToOffset({ offset: 0, animated: true })
    },
    archive: (habitId) => {
      const at = lines.findIndex(({ id }) => id === habitId)
      const next = lines[at + 1] ?? lines[at - 1]
      void day.archive(habitId)
      requestAnimationFrame(() => next && hearNext(archives.current.get(next.id)))
    },
    archiveStands: (habitId, button) => {
      if (button) archives.current.set(habitId, button)
      else archives.current.delete(habitId)
    },
  })

  const { isOpen } = useSteady({
    isOpen: (opening: typeof form) => form !== null && opening?.habit?.id === form.habit?.id,
  })
  const saved = ({ habit, extras, isNew, plain }: SavedHabit) => {
    // Another habit's form may be open by now.
    const isThere = isOpen(form)
    if (isThere) setForm(null)
    change((now) => {
      const page = plain ? { ...now, planLinkReady: false, cueReady: false } : now
      // It may have been archived meanwhile.
      return isNew || now.habits.some(({ id }) => id === habit.id) ? withHabit(page, habit, extras) : page
    })
    void load.reload()
    if (isThere && !isNew) backTo(habit.id)
    if (isThere && isNew) setOffer({ id: habit.id, name: habit.name, visible: true })
  }

  return (
    <>
      <ListPage
        ref={list}
        header={
          <PageHeader
            title={t('habits.title')}
            right={
              // The form stands on what is loaded: its plans, and the new habit's place.
              page && (
                <HeaderAction
                  showLabel
                  icon={form ? 'close' : 'add'}
                  label={t(form ? 'habits.cancel' : 'habits.new')}
                  disabled={form !== null && action.busy !== null}
                  onPress={toggleForm}
                />
              )
            }
          />
        }
        load={load}
        failed={t('habits.loadFailed')}
        waiting={<SkeletonFeed count={4} />}
        empty={
          !form && {
            icon: 'checkmark-circle-outline',
            title: t('habits.empty'),
            subtitle: t('habits.empty.sub'),
            action: { label: t('habits.new'), onPress: toggleForm },
          }
        }
        above={
          <>
            {page && (form || !none) && <SummaryCard summary={none ? null : summaryOf(page.habits, today)} />}
            {page &&
              form &&
              (changing ? (
                <HabitChangesForm key={changing.id} {...{ uid, page, action }} habit={changing} onSaved={saved} />
              ) : (
                <NewHabitForm {...{ uid, page, action }} onSaved={saved} onArrived={() => setForm(null)} />
              ))}
          </>
        }
        data={lines}
        renderItem={({ item, index }) => (
          <Animated.View entering={index < RISING ? rise(index) : undefined}>
            <HabitRow line={item} actions={actions} refused={errorOf(item.id, today)} />
          </Animated.View>
        )}
      />
      {skipping && (
        <SkipSheet
          key={skipping.opening}
          line={skipping.line}
          visible={skipping.visible}
          onClose={() => setSkipping((now) => (now?.opening === skipping.opening ? { ...now, visible: false } : now))}
          onSave={(date, note, status) => day.skip(skipping.line.id, date, note, status)}
        />
      )}
      <RemindDailyOffer
        key={offer?.id}
        visible={offer?.visible ?? false}
        uid={uid}
        habitId={offer?.id ?? null}
        name={offer?.name ?? ''}
        onClose={() => setOffer(offer && { ...offer, visible: false })}
      />
    </>
  )
}
