import { useState } from 'react'
import { makeLastPress } from '@/core/data/last-press'
import { dateWords } from '@/core/date-words'
import { showDialog } from '@/platform/dialog'
import { useAction } from '@/ui/screen-kit'
import { logOlderPact } from '../older-server'
import { type Pact, withFreeze, withMyDay } from '../pact'
import { type PactResult, problemIn, RESTRICTED_WORDS, WAITING_WORDS } from '../pact-words'
import { clearPactDay, leavePact, logPactDay, spendPactFreeze } from '../pacts-store'
import type { PactsPage } from '../use-pacts'
import { dayWord, leaveQuestion } from './card-words'
import { celebrate } from './celebrate'

/** What a person can do with one of their pacts, one thing at a time. */
export function usePact({ uid, today, show, drop, reload }: PactsPage) {
  const action = useAction()
  const [press] = useState(() => makeLastPress<boolean>())

  /** Today is done, or open again: of several presses the last one counts. */
  const tick = async (pact: Pact) => {
    const done = pact.mine !== 'done'
    // A server of the older kind takes nothing back.
    if ((!done && !pact.ready) || (action.busy !== null && action.busy !== 'log')) return false
    const looks = (isDone: boolean) => withMyDay(pact, uid, today, isDone ? 'done' : null)
    const send = (isDone: boolean) => {
      if (!pact.ready) return logOlderPact(uid, pact.id, today)
      return isDone ? logPactDay(pact.id, 'done', null, today) : clearPactDay(pact.id, today)
    }
    show(looks(done))
    let result: PactResult = { ok: true }
    const end = press(`${pact.id} ${today}`, !done, done, async (next) => {
      result = await send(next)
      return result.ok
    })
    const write = async () => {
      const stored = await end
      if (!result.ok) {
        show(stored === done ? looks(done) : pact)
        // Refused, not lost: the pact has changed meanwhile.
        if (result.why !== 'failed') void reload()
      } else if (stored && done && pact.ready) void celebrate(pact, looks(true), uid, today)
      return problemIn(result, { waiting: WAITING_WORDS, restricted: RESTRICTED_WORDS })
    }
    // What comes while another press is being written is taken along by that one, which also says how it went.
    return (await action.run('log', write, { feel: 'none' })) && (await end) === done
  }

  const freeze = (pact: Pact) => {
    const { day, keeps } = pact.offer
    const spend = () =>
      action.run('freeze', async () => {
        const result = await spendPactFreeze(pact.id, today)
        if (result.ok) void celebrate(pact, withFreeze(pact, uid, today), uid, today)
        return problemIn(result, {
          no_freeze: 'That freeze cannot be used now. Pull down to see the latest.',
          restricted: RESTRICTED_WORDS,
        })
      })
    showDialog({
      title: 'Use a freeze?',
      message: `It covers ${dateWords(day, 'weekday')} and keeps your ${keeps} ${dayWord(keeps)} going. ${pact.partnerName} will see that you used it.`,
      buttons: [
        { text: 'Not now', style: 'cancel' },
        { text: 'Use it', onPress: spend },
      ],
    })
  }

  const leave = (pact: Pact, onAway: () => void) => {
    const { title, message, leave } = leaveQuestion(pact, uid)
    const go = () =>
      action.run('leave', async () => problemIn(await leavePact(pact.id)), { after: () => drop(pact.id) })
    showDialog({
      title,
      message,
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        ...(pact.stage === 'active' && pact.ready ? [{ text: 'Be away', onPress: onAway }] : []),
        { text: leave, style: 'destructive', onPress: go },
      ],
    })
  }
  return { action, tick, freeze, leave }
}
