import { useEffect, useEffectEvent, useState } from 'react'
import { useLoad } from '@/core/data/use-load'
import { onMeasuredTicks, onTickUndone, tellMeasured } from '@/core/day/measured'
import { useToday } from '@/core/day/use-today'
import { success } from '@/ui/haptics'
import { askToShare } from '../connect'
import { declaredTypes } from '../health-connect'
import { keepCopies } from '../series/copies'
import { loadHub } from '../series/load-hub'
import type { HubData } from '../series/types'
import { owedHealthSync } from '../sync/schedule'
import { hubOn } from './hub-day'

const FOLLOWS = ['health_metrics', 'health_goals', 'activity_sessions', 'journal_entries', 'sleep_logs'] as const

const valueOn = (series: HubData['steps'], day: string) => series.find(({ date }) => date === day)?.value ?? null

/** What the health page shows, and what follows from each fresh load: copies, and habits that tick themselves. */
export function useHub(uid: string) {
  const today = useToday()
  const load = useLoad(uid ? `health:${uid}:${today}` : null, () => loadHub(uid), FOLLOWS, {
    name: 'health',
    keeps: ({ partial }) => partial.length === 0 || 'earlier',
  })
  const { data, fresh, reload } = load
  const [copyFailed, setCopyFailed] = useState(false)
  const [ruleTicks, setRuleTicks] = useState(0)
  const [connecting, setConnecting] = useState(false)
  const [broken, setBroken] = useState(false)

  const follow = useEffectEvent(async (hub: HubData) => {
    const numbers = { steps: valueOn(hub.steps, hub.today), active_min: valueOn(hub.exercise, hub.today) }
    void tellMeasured(uid, { [hub.today]: numbers })
    setCopyFailed(!(await keepCopies(uid, hub.copies)))
  })
  useEffect(() => onMeasuredTicks((ticked) => setRuleTicks((before) => before + ticked)), [])
  useEffect(() => onTickUndone(() => setRuleTicks(0)), [])
  useEffect(() => {
    if (data && fresh) void follow(data)
  }, [data, fresh])

  async function connect() {
    if (connecting) return
    setConnecting(true)
    const answer = await askToShare(declaredTypes())
    setBroken(answer.broken)
    if (answer.granted.size > 0) success()
    await reload()
    setConnecting(false)
    void owedHealthSync(uid)
  }

  return {
    load: { ...load, data: data && hubOn(data, today) },
    copyFailed,
    ruleTicks,
    connecting,
    /** This install can't ask for anything more. */
    broken,
    connect,
  }
}
