import { useRouter } from 'expo-router'
import { Suspense, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { readDraft } from '@/core/data/drafts'
import { useFirstWait } from '@/core/data/use-first-wait'
import { useLoad } from '@/core/data/use-load'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { useToday } from '@/core/day/use-today'
import { parseDay, shiftDay } from '@/core/days'
import { lazy } from '@/core/lazy'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { useShowCalories } from '@/features/health/use-show-calories'
import { HeaderAction, PageHeader } from '@/ui/notebook-kit'
import { Page, PageBody } from '@/ui/page'
import { Mover } from '@/ui/screen-kit'
import { addDraftKey, loadRecentFoods } from '../food-store'
import type { Meal } from '../meal-rules'
import { dayLabel } from './day-rules'
import { loadFoodPage } from './day-store'
import { FoodDay } from './food-day'

const FoodAddSheet = lazy(() => import('../add/food-add-sheet').then((add) => ({ default: add.FoodAddSheet })))

/** What was eaten on a day. */
export default function FoodScreen() {
  const uid = useUserId()
  const today = useToday()
  const [day, turnTo] = useShownDay(uid, today)
  const load = useLoad(uid ? `food:${uid}:${day}` : null, () => loadFoodPage(uid, day), ['food_logs'], `food:${day}`)
  const eaten = useLoad(
    uid ? `foods-eaten-lately:${uid}` : null,
    () => loadRecentFoods(uid),
    ['food_logs'],
    'foods-eaten-lately',
  )
  const calories = useShowCalories(uid)
  const waits = useFirstWait(calories.waiting || eaten.loading)
  const adding = useAdding()
  const [note, setNote] = useState<string | null>(null)

  const turn = (next: string) => {
    setNote(null)
    turnTo(next)
  }
  const add = (meal: Meal | null) => {
    setNote(null)
    adding.open(meal)
  }
  return (
    <Page
      bare
      header={
        <>
          <PageHeader
            title="Food"
            right={
              load.failed && !load.data ? null : (
                <HeaderAction showLabel icon="add" label="Add food" onPress={() => add(null)} />
              )
            }
          />
          <View style={styles.days}>
            <Mover
              text={dayLabel(day, today)}
              back="The day before"
              onBack={() => turn(shiftDay(day, -1))}
              forward="The day after"
              onForward={() => turn(shiftDay(day, 1))}
              canForward={day < today}
            />
          </View>
        </>
      }
    >
      <PageBody key={`${uid} ${day}`} load={{ ...load, data: waits ? null : load.data }}>
        {(page) => (
          <FoodDay
            uid={uid}
            day={day}
            today={today}
            page={page}
            load={load}
            eaten={eaten.data}
            calories={calories}
            note={note}
            onAdd={add}
            onDay={turn}
          />
        )}
      </PageBody>
      {adding.opened && (
        <Suspense>
          <FoodAddSheet
            visible={adding.visible}
            eaten={eaten}
            day={day}
            meal={adding.meal}
            photosReady={load.data?.photosReady ?? false}
            showsNumbers={calories.shows}
            onClose={adding.close}
            onSaved={setNote}
            onNumbersOff={calories.reload}
          />
        </Suspense>
      )}
    </Page>
  )
}

/**
 * The day that a link names or somebody turned to, else the one on which the page was opened. Over night it stays only while
 * food is being added to it.
 */
function useShownDay(uid: string, today: string): [day: string, turnTo: (day: string) => void] {
  const { date } = useParams<{ date?: string }>()
  const [chosen, setChosen] = useState(() => {
    const asked = parseDay(date)
    return { day: asked && asked < today ? asked : today, on: today }
  })
  const shownOn = (opened: string) => (chosen.on === opened ? chosen.day : opened)
  const opened = useOpenedDay(async (begun) => (await readDraft(addDraftKey(uid, shownOn(begun)))) !== null)
  return [shownOn(opened), (day) => setChosen({ day, on: opened })]
}

/** The sheet that adds a food. A link can open it: "/food?add=1". */
function useAdding() {
  const router = useRouter()
  const { add } = useParams<{ add?: string }>()
  const [meal, setMeal] = useState<Meal | null>(null)
  const [isOpen, setOpen] = useState(false)
  const [opened, setOpened] = useState(false)
  const visible = isOpen || add === '1'
  return {
    meal,
    visible,
    /** Its code is loaded with the first opening, and stays. */
    opened: opened || visible,
    open: (next: Meal | null) => {
      setMeal(next)
      setOpen(true)
      setOpened(true)
    },
    close: () => {
      setOpen(false)
      setOpened(true)
      if (add) router.setParams({ add: undefined })
    },
  }
}

const styles = StyleSheet.create({
  // Clear of the button above, which goes back too.
  days: { width: 240, alignSelf: 'center', paddingBottom: 12 },
})
