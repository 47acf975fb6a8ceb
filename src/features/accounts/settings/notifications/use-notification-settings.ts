import { useEffect, useState } from 'react'
import { tellSessionAgain } from '@/core/session/follow'
import { useUserId } from '@/core/session/session'
import { DEFAULT_QUIET, type QuietHours } from '@/features/notifications/nudge-rules'
import { askForReminders, loadQuietHours, saveQuietHours } from '@/features/notifications/nudges'
import { useRefused } from '@/features/notifications/use-refused'
import {
  DEFAULT_HOUR,
  loadReminderState,
  type ReminderState,
  rollDailyReminder,
  saveReminderState,
} from '@/features/notifications/writing-reminder'
import {
  type AccountabilityState,
  DEFAULT_ACCOUNTABILITY_HOUR,
  loadAccountabilityState,
  rearmEveningNudge,
  saveAccountabilityState,
} from '@/features/today/evening/evening-nudge'
import { tap } from '@/ui/haptics'

type Settings = { writing: ReminderState; evening: AccountabilityState; quiet: QuietHours }

const DEFAULTS: Settings = {
  writing: { on: false, hour: DEFAULT_HOUR, minute: 0 },
  evening: { on: true, hour: DEFAULT_ACCOUNTABILITY_HOUR },
  quiet: DEFAULT_QUIET,
}

async function loadSettings(): Promise<Settings> {
  const [writing, evening, quiet] = await Promise.all([
    loadReminderState().catch(() => DEFAULTS.writing),
    loadAccountabilityState().catch(() => DEFAULTS.evening),
    loadQuietHours(),
  ])
  return { writing, evening, quiet }
}

/** This phone's reminders: each change is kept and laid at once. Null until they are read. */
export function useNotificationSettings() {
  const uid = useUserId()
  const [settings, setSettings] = useState<Settings | null>(null)
  const [refused, setRefused] = useRefused()

  useEffect(() => {
    let live = true
    loadSettings().then((loaded) => live && setSettings(loaded))
    return () => {
      live = false
    }
  }, [])

  const { writing, evening, quiet } = settings ?? DEFAULTS
  const show = (change: Partial<Settings>) => setSettings((now) => ({ ...(now ?? DEFAULTS), ...change }))

  const mayNotify = async () => {
    const granted = await askForReminders()
    setRefused(!granted)
    return granted
  }

  const changeWriting = async (on: boolean, newHour?: number) => {
    tap()
    if (on && !(await mayNotify())) return
    const hour = newHour ?? writing.hour
    const minute = hour === writing.hour ? writing.minute : 0
    show({ writing: { on, hour, minute } })
    await saveReminderState(on, hour, minute)
    await rollDailyReminder(uid)
  }

  const changeEvening = async (on: boolean, newHour?: number) => {
    tap()
    if (on && !(await mayNotify())) return
    const hour = newHour ?? evening.hour
    show({ evening: { on, hour } })
    await saveAccountabilityState(on, hour)
    await rearmEveningNudge(uid)
  }

  const changeQuiet = async (change: Partial<QuietHours>) => {
    tap()
    const hours = { ...quiet, ...change }
    show({ quiet: hours })
    await saveQuietHours(hours)
    tellSessionAgain()
    await rollDailyReminder(uid)
  }

  return {
    settings,
    refused,
    changeWriting: quietly(changeWriting),
    changeEvening: quietly(changeEvening),
    changeQuiet: quietly(changeQuiet),
  }
}

/** A choice that the phone couldn't keep stays on the screen, and is there to be made again. */
const quietly =
  <Args extends unknown[]>(work: (...args: Args) => Promise<void>) =>
  (...args: Args) =>
    void work(...args).catch(() => {})
