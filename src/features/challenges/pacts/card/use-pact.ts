import { within } from '@/core/cut-text'
import { dateWords } from '@/core/date-words'
import { showDialog } from '@/platform/dialog'
import { useAction } from '@/ui/screen-kit'
import { logOlderPact } from '../older-server'
import { type Pact, withFreeze, withMyDay } from '../pact'
import { LEFT_WORDS, problemIn, RESTRICTED_WORDS } from '../pact-words'
import { clearPactDay, leavePact, loadPacts, logPactDay, spendPactFreeze } from '../pacts-store'
import type { PactsPage } from '../use-pacts'
import { dayWord, leaveQuestion } from './card-words'
import { celebrate } from './celebrate'

/** What a person can do with one of their pacts, one thing at a time. */
export function usePact({ uid, today, show, drop, reload, ticks }: PactsPage) {
  const action = useAction()

  /** Today is done, or open again: of several presses the last one counts. */
  const tick = async (pact: Pact) => {
    const done = pact.mine !== 'done'
    // A server of the older kind takes nothing back.
    if ((!done && !pact.ready) || action.busy !== null) return false
    action.say(null)
    const send = (isDone: boolean) => {
      if (!pact.ready) return logOlderPact(uid, pact.id, today)
      return isDone ? logPactDay(pact.id, 'done', null, today) : clearPactDay(pact.id, today)
    }
    const stored = await ticks.press(pact.id, !done, done, async (isDone) => {
      const result = await send(isDone)
      // Refused, not lost: the pact has changed meanwhile.
      if (!result.ok && result.why !== 'failed') void reload()
      return problemIn(result, { waiting: LEFT_WORDS, restricted: RESTRICTED_WORDS }) ?? true
    })
    // What comes while another press is being written is taken along by that one.
    if (stored === undefined) return false
    const ticked = withMyDay(pact, uid, today, done ? 'done' : null)
    show(stored === done ? ticked : pact)
    if (stored && done && pact.ready) void celebrate(pact, ticked, uid, today)
    return stored === done
  }

  const freeze = (pact: Pact) => {
    const { day, keeps } = pact.offer
    const frozen = withFreeze(pact, uid, today)
    const write = async () => {
      const result = await spendPactFreeze(pact.id, today)
      if (result.ok) void celebrate(pact, frozen, uid, today)
      return problemIn(result, {
        no_freeze: 'That freeze cannot be used now. Pull down to see the latest.',
        restricted: RESTRICTED_WORDS,
      })
    }
    const spend = () => action.run('freeze', write, { after: () => show(frozen) })
    showDialog({
      title: 'Use a freeze?',
      message: `It covers ${dateWords(day, 'weekday')} and keeps your ${keeps} ${dayWord(keeps)} going. ${pact.partnerName} will see that you used it.`,
      buttons: [
        { text: 'Not now', style: 'cancel' },
        { text: 'Use it', onPress: spend },
      ],
    })
  }

  /** Whether the other one has said yes since the page was loaded. */
  const hasBegun = async ({ id, stage }: Pact) => {
    const now = stage === 'waiting' ? await loadPacts(uid, today) : null
    return now?.state === 'ready' && now.value.pacts.some((one) => one.id === id && one.stage === 'active')
  }

  const leave = (pact: Pact, onAway: () => void) => {
    const { title, message, leave } = leaveQuestion(pact, uid)
    const write = async () => {
      if (!(await hasBegun(pact))) return problemIn(await leavePact(pact.id))
      await reload()
      return `${within(pact.partnerName)} has said yes meanwhile, so the pact has begun.`
    }
    const go = () => action.run('leave', write, { after: () => drop(pact.id) })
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
  return {
    action,
    tick,
    freeze,
    leave,
    /** A skip would be written before the last press on the tick, which then takes it back. */
    canSkip: ({ id }: Pact) => action.busy === null && !ticks.isWriting(id),
    errorOf: ({ id }: Pact) => action.error ?? ticks.errorOf(id),
  }
}
