import { useState } from 'react'
import { within } from '@/core/cut-text'
import { useDraft } from '@/core/data/use-draft'
import { shareText } from '@/platform/share'
import { success, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion-kit'
import { go, useAction } from '@/ui/screen-kit'
import type { CircleKind } from '../circle-kinds'
import { circlePath } from '../circle-link'
import type { CircleSize } from '../circle-size'
import { type Created, createCircleInOne, unsavedParam } from '../create-circle'
import { sourceForHabitName } from '../habit-rules'
import { inviteMessage, inviterName } from '../joining/invites'
import type { CircleVisibility } from '../joining/visibility-store'

export type CircleDraft = {
  name: string
  kind: CircleKind
  habit: string | null
  /** Whether a logged walk, workout, reading or page may tick the habit. */
  tickFromLog: boolean
  visibility: CircleVisibility
  size: CircleSize['mode']
}

const EMPTY_DRAFT: CircleDraft = {
  name: '',
  kind: 'general',
  habit: null,
  tickFromLog: true,
  visibility: 'private',
  size: 'close',
}

const factsOf = ({ name, habit, kind, visibility }: CircleDraft) => ({
  name: name.trim(),
  source: sourceForHabitName(habit ?? ''),
  visibility: kind === 'support' ? ('private' as const) : visibility,
})

/** The form of a new circle. It stays half filled while it is closed. */
export function useCreateCircle(uid: string, onMade: () => void) {
  const key = `wendlow:circle:draft:${uid}`
  const action = useAction({ form: key })
  /** Made, though its answer got lost. Its words stand there until its own page has come. */
  const [found, setFound] = useState<CircleDraft | null>(null)
  const make = (value: CircleDraft, save: (write: (id: string) => Promise<Created>) => Promise<Created>) => {
    const { name, source, visibility } = factsOf(value)
    const inviter = inviterName(uid).catch(() => null)
    let [page, code, isHere] = ['', '', false]
    return action.run(
      'create',
      async () => {
        const sentSource = value.tickFromLog ? source : null
        const made = await save((id) => createCircleInOne({ ...value, id, name, source: sentSource, visibility }))
        if (!made.ok) return made
        if (made.unsaved.length > 0) warn()
        else success()
        const habit = made.unsaved.includes('habit') && {
          wantHabit: value.habit ?? undefined,
          wantSource: sentSource ?? undefined,
        }
        page = circlePath(made.id, { name, unsaved: unsavedParam(made.unsaved), ...habit })
        code = made.code
        return made
      },
      {
        feel: 'none',
        close: () => {
          isHere = true
          onMade()
        },
        // Whoever has gone on to something else finds it on the list, and the invitation on its page.
        open: async () => {
          if (!isHere) return
          go(page)
          if (code) await shareText(inviteMessage(await inviter, name, code))
        },
      },
    )
  }
  /** Asked once more, the server names the code of the circle that it has made. Without an answer its page has it. */
  const goOn = async ({ words, id }: { words: CircleDraft; id: string }) => {
    setFound(words)
    await make(words, async (write) => {
      const made = await write(id)
      return made.ok ? made : { ok: true, id, code: '', unsaved: [] }
    })
    setFound(null)
  }
  const draft = useDraft(key, EMPTY_DRAFT, 'circles', (arrived) => {
    action.say(null)
    if (arrived.isAwaited) void goOn(arrived)
    else toast.show({ text: `${within(arrived.words.name.trim())} was made after all.` })
  })
  const value = found ?? draft.value
  const facts = factsOf(value)

  const create = () => {
    if (facts.name) void make(value, (write) => draft.save((_, id) => write(id)))
  }
  const change = (part: Partial<CircleDraft>) => {
    action.say(null)
    draft.change(part)
  }
  return { value, change, ...facts, create, creating: action.busy !== null, error: action.error }
}
