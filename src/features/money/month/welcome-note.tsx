import { useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { store } from '@/platform/store'
import { tap } from '@/ui/haptics'
import { Note, Soft } from '@/ui/screen-kit'
import type { MoneyEntryRecord } from '../records'
import { moneyWelcomeFor } from '../repeat-rules'

type Props = { uid: string; today: string; recent: readonly MoneyEntryRecord[] }

/** Greets whoever comes back after a week or more, once. */
export function WelcomeNote({ uid, today, recent }: Props) {
  const key = `wendlow:money:welcomed:${uid}`
  const found = moneyWelcomeFor(
    recent.map(({ localDate }) => localDate),
    today,
  )
  // The first entry ends the pause, and leaves the note: the next one is tapped below it.
  const [last, setLast] = useState(found)
  if (found && found !== last) setLast(found)
  const welcomed = useLoad(last ? key : null, async () => ({ day: await store.get(key).catch(() => null) }))
  if (!last || !welcomed.data || welcomed.data.day === last) return null
  const close = () => {
    tap()
    welcomed.change(() => ({ day: last }))
    void store.set(key, last).catch(() => {})
  }
  return (
    <Note title="Welcome back" onDismiss={close}>
      <Soft text="Start with today. The days in between can stay empty." />
    </Note>
  )
}
