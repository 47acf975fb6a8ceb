import { useEffect, useState } from 'react'
import { whenAtRest } from '@/core/data/at-rest'
import { askStepPermission, stepPermission, watchSteps } from '@/platform/steps'
import { store } from '@/platform/store'

const ASKED = 'wendlow:steps:asked'

/** The phone asks for the sensor once. Whoever said no isn't asked at each visit. */
async function mayWatch(mayAsk: boolean): Promise<boolean> {
  const { granted, canAsk } = await stepPermission()
  if (granted || !canAsk || !mayAsk || (await store.get(ASKED))) return granted
  await store.set(ASKED, '1')
  return askStepPermission()
}

type Options = {
  /** Off while somebody else counts the whole day. */
  on: boolean
  mayAsk: boolean
}

/** The steps that the phone has felt on this day since the watch began. */
export function useLiveSteps(today: string, { on, mayAsk }: Options): number {
  const [felt, setFelt] = useState({ day: today, steps: 0 })
  useEffect(() => {
    if (!on) return
    let gone = false
    let stop = () => {}
    const begin = async () => {
      if ((await mayWatch(mayAsk)) && !gone) stop = watchSteps((steps) => setFelt({ day: today, steps }))
    }
    const forget = whenAtRest(() => void begin().catch(() => {}))
    return () => {
      gone = true
      forget()
      stop()
    }
  }, [today, on, mayAsk])
  return felt.day === today ? felt.steps : 0
}
