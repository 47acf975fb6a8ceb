import { useDraft } from '@/core/data/use-draft'
import { shareText } from '@/platform/share'
import { success, warn } from '@/ui/haptics'
import { go, useAction } from '@/ui/screen-kit'
import type { CircleKind } from '../circle-kinds'
import { circlePath } from '../circle-link'
import type { CircleSize } from '../circle-size'
import { createCircleInOne, unsavedParam } from '../create-circle'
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

/** The form of a new circle. It stays half filled while it is closed. */
export function useCreateCircle(uid: string, onMade: () => void) {
  const key = `wendlow:circle:draft:${uid}`
  const action = useAction({ form: key })
  const draft = useDraft(key, EMPTY_DRAFT, 'circles', () => action.say(null))
  const { value } = draft
  const name = value.name.trim()
  const source = sourceForHabitName(value.habit ?? '')
  const visibility = value.kind === 'support' ? 'private' : value.visibility

  const create = () => {
    if (!name) return
    const inviter = inviterName(uid).catch(() => null)
    let [page, code, isHere] = ['', '', false]
    void action.run(
      'create',
      async () => {
        const sentSource = value.tickFromLog ? source : null
        const made = await draft.save((_, id) =>
          createCircleInOne({ ...value, id, name, source: sentSource, visibility }),
        )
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
          await shareText(inviteMessage(await inviter, name, code))
        },
      },
    )
  }
  const change = (part: Partial<CircleDraft>) => {
    action.say(null)
    draft.change(part)
  }
  return { value, change, name, source, visibility, create, creating: action.busy !== null, error: action.error }
}
