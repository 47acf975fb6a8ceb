import { type Answer, ask, type Failed, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { UNSEEN } from '@/core/data/changed'
import { addOnce, deleteOne, type Row } from '@/core/data/writes'
import { shiftDay } from '@/core/days'
import { toast } from '@/ui/motion-kit'
import { earlierMeals } from '../food-store'
import type { Meal } from '../meal-rules'
import { removeFoodPhotos } from '../photo-store'
import { type FoodEntry, type FoodWeekDay, weekOf } from './day-rules'

export type FoodPage = {
  entries: FoodEntry[]
  /** Whether the server keeps photos of food. */
  photosReady: boolean
  /** Null when it couldn't be read, as all below. */
  week: FoodWeekDay[] | null
  /** When each meal was last eaten before this day. */
  earlier: Partial<Record<Meal, { date: string }>> | null
}

/** All that the food page shows of a day, asked for at once. It stands as soon as the day itself can be read. */
export async function loadFoodPage(uid: string, day: string): Promise<FoodPage | Failed> {
  const [own, week, earlier] = await Promise.all([loadEntries(uid, day), loadWeek(uid, day), earlierMeals(uid, day)])
  return 'state' in own ? own : { ...own, week, earlier }
}

const COLUMNS = 'id, meal, name, brand, portion, kcal, protein_g, carbs_g, fat_g, image_url'

/** In the order in which they were written down. */
async function loadEntries(uid: string, day: string): Promise<Pick<FoodPage, 'entries' | 'photosReady'> | Failed> {
  const read = (columns: string) =>
    ask(
      backend
        .from('food_logs')
        .select(columns)
        .eq('user_id', uid)
        .eq('local_date', day)
        .order('created_at')
        .returns<FoodEntry[]>(),
    )
  const whole = await read(`${COLUMNS}, photo_path`)
  // An older server has no photos.
  const found = whole.state === 'missing' ? await read(COLUMNS) : whole
  if (found.state === 'ready') return { entries: found.value, photosReady: whole.state === 'ready' }
  return found.state === 'missing' ? failed('refused') : found
}

async function loadWeek(uid: string, day: string): Promise<FoodWeekDay[] | null> {
  const week = await ask(
    backend
      .from('food_logs')
      .select('local_date, kcal')
      .eq('user_id', uid)
      .gte('local_date', shiftDay(day, -6))
      .lte('local_date', day),
  )
  return week.state === 'ready' ? weekOf(week.value, day) : null
}

/** Until then an entry can be put back, with its photo, and for as long as it is offered. */
const FINAL_MS = 30_000

/** What a try without an answer may have taken out: the next one finds nothing there any more to put back. */
const tried = new Map<string, Row<'food_logs'>>()

/** Of an entry that is out for good. One that was put back keeps its photo, whatever became of the answer. */
async function dropPhoto(id: string, path: string) {
  const stored = await ask(backend.from('food_logs').select('id').eq('id', id).maybeSingle().setHeader(UNSEEN, '1'))
  if (stored.state === 'ready' && !stored.value) await removeFoodPhotos([path])
}

/** Takes an entry out, and answers how it is put back. */
export async function removeEntry({ id }: FoodEntry): Promise<Answer<() => Promise<Answer<unknown>>>> {
  // The page knows only what it shows of it.
  const whole = await ask(backend.from('food_logs').select('*').eq('id', id).maybeSingle())
  if (whole.state !== 'ready') return whole
  const row = whole.value ?? tried.get(id)
  if (row) tried.set(id, row)
  const removed = await deleteOne('food_logs', id)
  if (removed.state !== 'ready') return removed
  tried.delete(id)
  const path = row?.photo_path
  let timer: ReturnType<typeof setTimeout> | undefined
  const dropLater = () => {
    if (path) timer = setTimeout(() => (toast.offers(putBack) ? dropLater() : dropPhoto(id, path)), FINAL_MS)
  }
  const putBack = async () => {
    clearTimeout(timer)
    // It was taken out elsewhere before.
    if (!row) return failed('gone')
    const { created_at, ...columns } = row
    const whole = await addOnce('food_logs', { ...columns, created_at })
    // An older server sets the time itself.
    const back = whole.state === 'failed' && whole.code === '42501' ? await addOnce('food_logs', columns) : whole
    if (back.state !== 'ready') dropLater()
    return back
  }
  dropLater()
  return { state: 'ready', value: putBack }
}
