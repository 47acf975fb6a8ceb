'use no memo'

import { isoDay } from '@/core/days'
import { tellWritten } from '@/core/session/follow'
import { isMood } from '@/features/moods/mood-rules'
import { redrawWidgets, type WidgetDrawing, type WidgetEvent } from '@/platform/widgets'
import { LIGHT, NIGHT } from './drawings/looks'
import { MoodWidget } from './drawings/mood-widget'
import { StreakWidget } from './drawings/streak-widget'
import { TodayWidget } from './drawings/today-widget'
import { type WidgetSnapshot, type WidgetTap, withTap } from './snapshot-rules'
import { cachedSnapshot, loadWidgetData, setHabit, setMood, signedInUser } from './widget-store'

/** As the app's configuration names them. */
export const WIDGETS = ['Today', 'RightNow', 'Streak']

function draw(name: string, data: WidgetSnapshot): WidgetDrawing {
  const Widget = name === 'RightNow' ? MoodWidget : name === 'Streak' ? StreakWidget : TodayWidget
  return { light: <Widget data={data} look={LIGHT} />, dark: <Widget data={data} look={NIGHT} /> }
}

/** Taps whose write isn't answered yet: a drawing made meanwhile shows them as done. */
const underWay = new Set<WidgetTap>()

const withTaps = (data: WidgetSnapshot): WidgetSnapshot =>
  data.state === 'ok' ? [...underWay].filter(({ day }) => day === data.day).reduce(withTap, data) : data

/** What the home screen asks of the app, which may be closed. */
export async function widgetTaskHandler(event: WidgetEvent): Promise<void> {
  const { widgetInfo, widgetAction, renderWidget } = event
  const show = (data: WidgetSnapshot) => renderWidget(draw(widgetInfo.widgetName, withTaps(data)))

  if (widgetAction === 'WIDGET_CLICK') {
    const tap = tapOf(event)
    if (!tap) return
    // A drawing of yesterday asks for yesterday's state. Now there is a new day to show instead.
    const isOfToday = tap.day === isoDay(new Date())
    if (isOfToday) {
      underWay.add(tap)
      const known = await cachedSnapshot().catch(() => null)
      if (known) show(known)
      await write(tap).catch(() => false)
      underWay.delete(tap)
    }
    const data = await loadWidgetData()
    show(data)
    await refreshWidgets(data)
    // Nobody is reminded tonight of what was done here.
    const userId = isOfToday && (await signedInUser())
    if (userId) await tellWritten(userId, 'mood' in tap ? 'mood_checkins' : 'habit_logs')
  } else if (widgetAction !== 'WIDGET_DELETED') show(await loadWidgetData())
}

function tapOf({ clickAction, clickActionData = {} }: WidgetEvent): WidgetTap | null {
  const { habitId, done, mood, day } = clickActionData
  if (typeof day !== 'string') return null
  if (clickAction === 'TICK' && typeof habitId === 'string') return { day, habitId, done: done === true }
  return clickAction === 'MOOD' && typeof mood === 'string' && isMood(mood) ? { day, mood } : null
}

const write = (tap: WidgetTap) => ('mood' in tap ? setMood(tap.mood) : setHabit(tap.habitId, tap.done))

/** Draws all widgets anew, from one load or from what was just loaded. Never fails. */
export async function refreshWidgets(known?: WidgetSnapshot): Promise<void> {
  let loaded = known && Promise.resolve(known)
  const drawOne = async (name: string) => {
    loaded ??= loadWidgetData()
    return draw(name, withTaps(await loaded))
  }
  await Promise.allSettled(WIDGETS.map((name) => redrawWidgets(name, () => drawOne(name))))
}
