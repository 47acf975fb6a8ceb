import { useRef, useState } from 'react'
import { ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { uuidv4 } from '@/core/ids'
import { GUIDELINES } from '@/features/safety/guidelines'
import { can, type StaffMember } from '@/features/safety/my-staff'
import { useAction } from '@/ui/screen-kit'
import { NOT_DONE, STAFF_REFUSALS, UNSURE } from './staff-words'

export type Decision = { action: string; label: string; hours?: number; title: string }

const PAUSE = 'Why pause them?'
const SUSPEND = 'Why suspend them?'

/** What can be decided about somebody, from the mildest. Each is told to them with its reason. */
const ABOUT_PEOPLE: Decision[] = [
  { action: 'warn', label: 'Warn', title: 'What should they know?' },
  { action: 'timeout', label: 'Pause 1 hour', hours: 1, title: PAUSE },
  { action: 'timeout', label: 'Pause 24 hours', hours: 24, title: PAUSE },
  { action: 'timeout', label: 'Pause 7 days', hours: 168, title: PAUSE },
  { action: 'suspend', label: 'Suspend 2 days', hours: 48, title: SUSPEND },
  { action: 'suspend', label: 'Suspend 7 days', hours: 168, title: SUSPEND },
  { action: 'ban', label: 'Ban', title: 'Why the ban?' },
]

export const decisionsOf = (staff: StaffMember): Decision[] =>
  ABOUT_PEOPLE.filter(({ action }) => can(staff, action === 'ban' ? 'members.ban' : 'members.pause'))

export const RULES = GUIDELINES.map(({ title }) => title)

type Decided = { handledBy: string | null }

/** A warning, pause or ban is about a person: what they wrote still waits for a decision of its own. */
export const isAboutPerson = (decision: Decision) => ABOUT_PEOPLE.includes(decision)

/** Decides about an item or somebody. An item can only be decided once: `handledBy` names who was first. */
export async function resolve(
  type: string,
  id: string,
  { action, hours }: Pick<Decision, 'action' | 'hours'>,
  reason?: string,
  /** The id of a warning, pause or ban: sent again, also with another reason, it is the same one. */
  pause?: string,
) {
  const words = {
    _type: type,
    _id: id,
    _action: action,
    _reason: reason ?? null,
    _hours: hours ?? null,
    _rule: reason && RULES.includes(reason) ? reason : null,
  }
  const send = (pause?: string) =>
    surely(`decision ${type} ${id}`, () =>
      ask(backend.rpc('admin_resolve', pause ? { ...words, _pause: pause } : words)),
    )
  let answer = await send(pause)
  // An older server knows of no ids.
  if (answer.state === 'missing' && pause) answer = await send()
  // The queue may be on the screen again by now.
  if (answer.state === 'ready') changed('reports')
  return mapAnswer(answer, (told): Decided => {
    const by = (told as { handled_by?: unknown } | null)?.handled_by
    return { handledBy: typeof by === 'string' ? by : null }
  })
}

/**
 * A decision on its way: first its reason is asked for, then it is sent, once however often one presses. `sheet` are the
 * reason sheet's own properties. `onUnsure`: it may have been carried out although no answer came.
 */
export function useDecision(
  type: string,
  id: string,
  onDone: (decision: Decision, told: Decided) => unknown,
  onUnsure?: () => unknown,
) {
  const action = useAction({ form: `decision ${type} ${id}` })
  const [pending, setPending] = useState<Decision | null>(null)
  /** The ids of warnings, pauses and bans that nobody was told to be saved. */
  const tried = useRef(new Map<Decision, string>())
  const send = async (decision: Decision, reason?: string) => {
    let told: Decided = { handledBy: null }
    const write = async () => {
      const pause = isAboutPerson(decision) ? (tried.current.get(decision) ?? uuidv4()) : undefined
      if (pause) tried.current.set(decision, pause)
      const answer = await resolve(type, id, decision, reason, pause)
      if (answer.state === 'ready') {
        told = answer.value
        tried.current.delete(decision)
      } else void onUnsure?.()
      return answer
    }
    return action.run(decision.action, write, {
      failed: { ...STAFF_REFUSALS, offline: UNSURE, otherwise: NOT_DONE },
      after: () => onDone(decision, told),
      close: () => setPending(null),
    })
  }
  return {
    busy: action.busy !== null,
    /** Stands in the sheet while that is open. */
    error: pending ? null : action.error,
    send,
    choose: (decision: Decision) => {
      action.say(null)
      setPending(decision)
    },
    sheet: {
      open: pending !== null,
      title: pending?.title ?? '',
      rules: RULES,
      error: action.error,
      onClose: () => {
        // It may have been carried out all the same, and the page tells what holds: what comes next is a decision of its own.
        tried.current.clear()
        action.say(null)
        setPending(null)
      },
      onSubmit: async (reason: string) => (pending ? await send(pending, reason) : false),
    },
  }
}
